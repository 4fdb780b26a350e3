// Shows a web page or a file dialog for the application, which so never loads GTK or WebKit itself.
//
//     zimbrel-desktop web WINDOW                           takes orders
//     zimbrel-desktop file|picture|folder WINDOW TITLE
//
// Lines in both directions are a word, a blank and a percent-encoded text: "language th", "load ADDRESS",
// "place X Y WIDTH HEIGHT", "run SCRIPT". It ends when its input does.
#include <gdk/gdkx.h>
#include <webkit2/webkit2.h>

#include <cstdio>
#include <cstring>
#include <string>

namespace {

constexpr GdkRGBA ink{.114, .153, .2, 1};
constexpr std::size_t longestText = 16 << 10;  ///< bytes

void Say(const char* word, const char* text) {
    g_autofree char* start = g_strndup(text ? text : "", longestText);
    g_autofree char* plain = g_uri_escape_string(start, nullptr, false);
    std::printf("%s %s\n", word, plain);
    std::fflush(stdout);
}

/// A web view in a child of the application's window. It stores nothing, and shows only while it has a page.
class Page {
public:
    explicit Page(Window parent) {
        WebKitWebContext* context = webkit_web_context_new_ephemeral();
        webkit_web_context_set_sandbox_enabled(context, true);
        view = WEBKIT_WEB_VIEW(webkit_web_view_new_with_context(context));
        webkit_web_view_set_background_color(view, &ink);
        WebKitUserContentManager* scripts = webkit_web_view_get_user_content_manager(view);
        webkit_user_content_manager_register_script_message_handler(scripts, "app");
        g_signal_connect(scripts, "script-message-received::app", G_CALLBACK(OnMessage), this);
        g_signal_connect(view, "load-changed", G_CALLBACK(OnLoad), this);
        g_signal_connect(view, "load-failed", G_CALLBACK(OnFailure), this);
        g_signal_connect(view, "decide-policy", G_CALLBACK(OnDecision), this);
        g_signal_connect(view, "context-menu", G_CALLBACK(gtk_true), this);
        g_signal_connect(view, "web-process-terminated", G_CALLBACK(OnCrash), this);

        frame = gtk_window_new(GTK_WINDOW_POPUP);  // no window manager takes it
        g_signal_connect(frame, "key-press-event", G_CALLBACK(OnKey), this);
        g_signal_connect(frame, "key-release-event", G_CALLBACK(OnKey), this);
        gtk_container_add(GTK_CONTAINER(frame), GTK_WIDGET(view));
        gtk_widget_realize(frame);
        XReparentWindow(gdk_x11_get_default_xdisplay(), GDK_WINDOW_XID(gtk_widget_get_window(frame)), parent, 0, 0);
    }

    void Obey(std::string_view word, const char* text) {
        if (word == "load") {
            isPacked = g_str_has_prefix(text, "file:");
            webkit_web_view_load_uri(view, text);
        } else if (word == "run") {
            webkit_web_view_evaluate_javascript(view, text, -1, nullptr, nullptr, nullptr, nullptr, nullptr);
        } else if (word == "language") {
            const char* const wanted[]{text, nullptr};
            webkit_web_context_set_preferred_languages(webkit_web_view_get_context(view), wanted);
        } else if (int x, y, width, height;
                   word == "place" && std::sscanf(text, "%d %d %d %d", &x, &y, &width, &height) == 4) {
            gtk_window_move(GTK_WINDOW(frame), x, y);
            gtk_window_resize(GTK_WINDOW(frame), width, height);
        }
    }

private:
    static void OnLoad(WebKitWebView* view, WebKitLoadEvent event, Page* page) {
        if (event == WEBKIT_LOAD_STARTED) {
            page->hasFailed = false;
            Say("started", webkit_web_view_get_uri(view));
        } else if (event == WEBKIT_LOAD_COMMITTED) {
            WebKitWebResource* resource = webkit_web_view_get_main_resource(view);
            WebKitURIResponse* answer = resource ? webkit_web_resource_get_response(resource) : nullptr;
            const unsigned status = answer ? webkit_uri_response_get_status_code(answer) : 0;
            page->Show(status < 400);
            if (status >= 400) Say("refused", std::to_string(status).c_str());
        } else if (event == WEBKIT_LOAD_FINISHED && !page->hasFailed) {
            Say("loaded", webkit_web_view_get_uri(view));
        }
    }

    static gboolean OnFailure(WebKitWebView*, WebKitLoadEvent, char*, GError* error, Page* page) {
        page->hasFailed = true;
        if (g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED)) return true;  // by the next
        page->Show(false);
        Say("failed", error->message);
        return true;  // no error page: the application has its own words
    }

    static gboolean OnDecision(WebKitWebView*, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                               Page* page) {
        if (type != WEBKIT_POLICY_DECISION_TYPE_NAVIGATION_ACTION) return false;
        const char* address = webkit_uri_request_get_uri(webkit_navigation_action_get_request(
            webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision))));
        for (const char* scheme : {"http:", "https:", "about:"})
            if (g_str_has_prefix(address, scheme)) return false;
        if (page->isPacked && g_str_has_prefix(address, "file:")) return false;
        webkit_policy_decision_ignore(decision);
        Say("hooked", address);
        return true;
    }

    static void OnMessage(WebKitUserContentManager*, WebKitJavascriptResult* result, Page*) {
        g_autofree char* text = jsc_value_to_string(webkit_javascript_result_get_js_value(result));
        Say("message", text);
    }

    /// Under the pointer the page gets the application's keys. Not on the way down: a held key would go on there.
    static gboolean OnKey(GtkWidget*, GdkEventKey* key, Page* page) {
        const bool isDown = key->type == GDK_KEY_PRESS;
        if (isDown) page->pressed = key->keyval;
        if (isDown || page->pressed != key->keyval) return false;
        page->pressed = 0;
        if (key->keyval == GDK_KEY_Escape) Say("escaped", "");
        if (key->keyval == GDK_KEY_F8) Say("turned", "");
        return false;
    }

    static void OnCrash() { std::_Exit(EXIT_FAILURE); }

    void Show(bool isShown) const { isShown ? gtk_widget_show_all(frame) : gtk_widget_hide(frame); }

    GtkWidget* frame = nullptr;
    WebKitWebView* view = nullptr;
    bool isPacked = false, hasFailed = false;
    guint pressed = 0;  ///< the key that went down over the page, and is still down
};

gboolean OnInput(GIOChannel* input, GIOCondition, void* page) {
    g_autofree char* line = nullptr;
    gsize end = 0;
    if (g_io_channel_read_line(input, &line, nullptr, &end, nullptr) != G_IO_STATUS_NORMAL) std::_Exit(EXIT_SUCCESS);
    const char* blank = std::strchr(line, ' ');
    g_autofree char* text = blank ? g_uri_unescape_segment(blank + 1, line + end, nullptr) : nullptr;
    if (page && text) static_cast<Page*>(page)->Obey({line, blank}, text);
    return true;
}

void ListenFor(Page* page) {
    g_io_add_watch(g_io_channel_unix_new(0), GIOCondition(G_IO_IN | G_IO_HUP), OnInput, page);
}

void Choose(std::string_view what, Window parent, const char* title) {
    const auto action = what == "folder" ? GTK_FILE_CHOOSER_ACTION_SELECT_FOLDER : GTK_FILE_CHOOSER_ACTION_OPEN;
    GtkWidget* dialog =
        gtk_file_chooser_dialog_new(*title ? title : "Zimbrel", nullptr, action, g_dgettext("gtk30", "_Cancel"),
                                    GTK_RESPONSE_CANCEL, g_dgettext("gtk30", "_Select"), GTK_RESPONSE_ACCEPT, nullptr);
    gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
    gtk_widget_realize(dialog);
    // So it stays in front of the application, which waits for it.
    if (GdkWindow* application = gdk_x11_window_foreign_new_for_display(gdk_display_get_default(), parent))
        gdk_window_set_transient_for(gtk_widget_get_window(dialog), application);
    // The toolkit makes it as large as its letters want, and not every window manager then makes it fit.
    constexpr int frame = 50;  // pixels
    GdkRectangle room;
    GdkDisplay* screen = gdk_display_get_default();
    gdk_monitor_get_workarea(gdk_display_get_monitor_at_window(screen, gtk_widget_get_window(dialog)), &room);
    GdkGeometry limits{.max_width = room.width - frame, .max_height = room.height - frame};
    gtk_window_set_geometry_hints(GTK_WINDOW(dialog), nullptr, &limits, GDK_HINT_MAX_SIZE);
    GtkFileChooser* chooser = GTK_FILE_CHOOSER(dialog);
    const char* pictures = g_get_user_special_dir(G_USER_DIRECTORY_PICTURES);
    gtk_file_chooser_set_current_folder(chooser, what == "picture" && pictures ? pictures : g_get_home_dir());
    if (what == "picture") {
        GtkFileFilter* filter = gtk_file_filter_new();
        gtk_file_filter_add_mime_type(filter, "image/*");
        gtk_file_chooser_set_filter(chooser, filter);
    }
    const bool isAccepted = gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_ACCEPT;
    g_autofree char* path = isAccepted ? gtk_file_chooser_get_filename(chooser) : nullptr;
    Say(path ? "chosen" : "cancelled", path);
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view work = count > 1 ? arguments[1] : "";
    if (count != (work == "web" ? 3 : 4)) {
        std::fputs("Zimbrel starts this program itself, for web pages and file dialogs.\n", stderr);
        return EXIT_FAILURE;
    }
    g_setenv("GDK_BACKEND", "x11", true);  // whatever the terminal's own window draws through
    if (work == "web") {
        g_setenv("GDK_SCALE", "1", true);  // places come in the application's pixels
        // The pages of the local services lie on this machine, where no proxy finds them.
        const std::string direct = g_getenv("no_proxy") ? g_getenv("no_proxy") : "";
        g_setenv("no_proxy", direct.empty() ? "127.0.0.1" : (direct + ",127.0.0.1").c_str(), true);
    }
    if (!gtk_init_check(nullptr, nullptr)) return EXIT_FAILURE;
    const Window parent = std::strtoul(arguments[2], nullptr, 10);
    if (work == "web") {
        Page page(parent);
        ListenFor(&page);
        gtk_main();
    } else {
        ListenFor(nullptr);
        Choose(work, parent, arguments[3]);
    }
    std::_Exit(EXIT_SUCCESS);  // the toolkit's threads still run
}
