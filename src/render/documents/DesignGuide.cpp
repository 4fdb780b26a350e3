#include "render/documents/DesignGuide.h"

#include "core/helpers/Baht.h"
#include "core/helpers/HelpTool.h"
#include "core/helpers/Prices.h"
#include "core/records/Catalogue.h"
#include "engine/assets/Pack.h"
#include "engine/device/Device.h"
#include "engine/net/Mail.h"
#include "engine/pictures/Texture.h"
#include "engine/print/Pdf.h"

namespace files = engine::files;
using engine::print::Cell, engine::print::Pdf, engine::print::Run, engine::print::Table, engine::print::Type;

namespace {

constexpr Color navy = Color::Hex(0x003768), white = Color::Hex(0xFFFFFF);
constexpr Color paleBlue = Color::Hex(0xAAB3CC), slate = Color::Hex(0x6D7FA6);

constexpr int bold = 700, light = 300;
constexpr Type titleBold{bold, 24, navy}, titleLight{light, 24, navy};
constexpr Type label{bold, 16, navy}, value{light, 14, navy};
constexpr Type columnHeading{bold, 16, white}, price{bold, 12, navy}, totalValue{bold, 12, white};
constexpr Type detailLabel{bold, 10, navy}, detailValue{light, 10, navy};
constexpr Type hairline{bold, 2, navy}, note{light, 8, navy};

const std::vector<float> priceColumns{100, 140, 100, 80, 100};
constexpr float notesLeft = 40, notesHeight = 86;  // from the page's lower edge

Cell Plain(std::vector<Run> text, float align = 0) {
    return {.text = std::move(text), .borders = Cell::None, .align = align};
}

Cell Holding(Table table) { return {.tables = {std::move(table)}, .borders = Cell::None, .padding = 0, .align = 0.5f}; }

/// A cell of the price table.
Cell Filled(const Color& fill, std::vector<Run> text, float padding = 2) {
    return {.text = std::move(text),
            .borderColor = white,
            .fill = fill,
            .padding = padding,
            .align = 0.5f,
            .alignDown = 0.5f};
}

Cell Spacer() { return Plain({{" ", hairline}}); }

Cell Ruled(Cell cell, Cell::Side side) {
    cell.borders = side;
    cell.borderColor = navy;
    return cell;
}

Table BlankLine() { return {{520}, {{.text = {{" ", price}}, .borders = Cell::None, .padding = 0}}}; }

/// A half goes to the even neighbour.
double WholeBaht(float amount) { return std::nearbyint(double(amount)); }

Table Header(const DesignGuide& guide, const JsonControlProject& catalogue) {
    const bool hasRoom = !guide.room.project_key.empty();
    const std::string projectKey = engine::Upper(guide.room.project_key);
    const std::string project = hasRoom ? catalogue.dicJsonProject[projectKey].projectNameEN : "";
    const std::string house = hasRoom ? catalogue.dicJsonHouse[engine::Upper(guide.room.house_key)].houseNameEN : "";
    // It comes from the order, and a long text without a blank takes the layout minutes.
    const std::string email = engine::IsMailAddress(guide.email) ? guide.email : "";
    constexpr std::size_t mostLetters = 25;  // of an address that fits its cell in the usual size
    const std::string reference = fmt::format("{}-{}-{}", guide.begun.Format("dd-MM-yy", guide.culture), projectKey,
                                              guide.begun.Format("HH:mm", guide.culture));

    const auto pair = [](Cell left, Cell right) { return Holding({{195, 195}, {std::move(left), std::move(right)}}); };
    const Table lines{
        {390},
        {pair(Plain({{"D   E   S   I   G   N", titleBold}}), Plain({{"G   U   I   D   E", titleLight}}, 1)), Spacer(),
         Ruled(Spacer(), Cell::Bottom),
         pair(Plain({{"REF     : ", label}, {reference, value}}),
              Plain({{"\u00A0", label}, {email, email.size() > mostLetters ? detailValue : value}})),
         Spacer(), Ruled(Plain({{"โครงการ : ", label}, {project, value}}), Cell::Top),
         pair(Plain({{"House  : ", label}, {house, value}}),
              Plain({{"Room : ", label}, {HelpTool::PrintNameRoom(guide.room.room_key), value}}))}};
    const Cell logo{.picture = files::Read(guide.installation / "UI/Logo/logo_ICON-04.png"),
                    .pictureSide = 110,
                    .borders = Cell::None};
    return {{130, 390}, {logo, Holding(lines)}};
}

Table ColumnHeadings() {
    Table headings{priceColumns, {Filled(navy, {{"PRODUCT", columnHeading}}, 5)}};
    for (const char* name : {"DETAIL", "ESTIMATED", "AMOUNT", "TOTAL"})
        headings.cells.push_back(Filled(navy, {{name, columnHeading}}));
    return headings;
}

Bytes PictureOf(const DesignGuide& guide, const std::string& sku, const JsonProduct& product) {
    const engine::Path installed = files::Below(guide.installation, "UI/Product/QP/Image/" + sku + "_1.jpg");
    if (files::Exists(installed)) return files::Read(installed);
    const engine::Path packed = files::Below(guide.store, product.ImageKeys().front());
    if (const auto pack = files::Exists(packed) ? engine::Pack::Open(packed) : nullptr)
        if (const auto sprite = pack->First<engine::Sprite>()) return sprite->Pixels().ToPng();
    return files::Read(guide.installation / "images/No_pic.png");
}

/// One that has left the catalogue since it was ordered is known by the order's words alone.
JsonProduct ProductOf(const JsonProductPrice& line, const JsonControlProduct& catalogue) {
    if (const JsonProduct* offered = catalogue.dicProduct.Find(line.original_sku)) return *offered;
    constexpr std::size_t mostLetters = 60;  // a long text without a blank takes the layout minutes
    const auto shortened = [&](const std::string& text) {
        List<std::string> letters = engine::CodePoints(text);
        letters.resize(std::min(letters.size(), mostLetters));
        return engine::Join(letters, "");
    };
    JsonProduct product;
    product.productDetails.push_back({.productNameTH = shortened(line.product_name),
                                      .productSkuOriginal = line.original_sku,
                                      .productSkuZimbrel = shortened(line.zimbrel_sku)});
    return product;
}

Table Details(const JsonProduct& product) {
    const JsonProductDetail& variant = product.productDetails[0];
    const JsonProductSize& size = product.masterSize;
    const auto metres = [](float millimetres, const char* after) {
        return Run{fmt::format("{}{}", millimetres / 1000, after), detailValue};
    };
    Table details{{132},  // a little narrower than its cell
                  {Plain({{variant.productNameTH, detailLabel}}), Plain({{variant.productSkuZimbrel, detailValue}})}};
    if (size.sizeWidth == 0) return details;
    details.cells.push_back(Plain({{"Color : ", detailLabel}, {variant.masterColor.colorNameEN, detailValue}}));
    details.cells.push_back(Plain({{"*W", detailLabel},
                                   metres(size.sizeWidth, " x "),
                                   {"L", detailLabel},
                                   metres(size.sizeLength, " x "),
                                   {"H", detailLabel},
                                   metres(size.sizeHeight, " m.")}));
    return details;
}

Table PriceRow(const DesignGuide& guide, const JsonProductPrice& line, const JsonProduct& product) {
    Cell picture = Filled({0, 0, 0, 0}, {}, 1.5f);
    picture.picture = PictureOf(guide, line.original_sku, product);
    picture.height = 90;
    picture.pictureSide = picture.height - 2 * picture.padding;
    Cell details = Filled(paleBlue, {}, 0);
    details.tables = {Details(product)};
    const double each = WholeBaht(line.estimated_price), total = WholeBaht(line.total_price);
    return {priceColumns,
            {picture, details, Filled(paleBlue, {{PriceText(float(each)).en, price}}),
             Filled(paleBlue, {{std::to_string(line.amount), price}}),
             Filled(paleBlue, {{total == 0 ? "" : Baht(total).en, price}})}};
}

Table Total(double total) {
    Cell name = Filled(slate, {{"Estimated Price   :   ", label}}, 5);
    name.align = 1;
    return {{420, 100}, {name, Filled(navy, {{Baht(total).en, totalValue}}, 5)}};
}

Table ContactBox(const GuideContacts& shop) {
    const std::string ways = fmt::format("* CONTACT : {} หรือ LINE {} หรือ FACEBOOK {}", shop.shopTelephone,
                                         shop.shopMessagingHandle, shop.shopSocialPage);
    const std::string name = engine::Upper(shop.shopName);
    const std::string place = fmt::format("* โชว์รูม {} : อาคาร {} โครงการ {} ({})", name, shop.showroomBuilding,
                                          shop.showroomProject, shop.showroomRoad);
    const Table lines{
        {460},
        {Spacer(), Plain({{"* หากท่านประสงค์จะเลือกชมสินค้าตามรายการที่แนบมา โปรดติดต่อเจ้าของผลิตภัณฑ์ ที่ " + name, value}}),
         Plain({{ways, value}}), Plain({{place, value}}), Spacer()}};
    return {{470}, {{.tables = {lines}, .borderColor = navy, .align = 0.5f}}};
}

Table Notes(const GuideContacts& shop) {
    const std::string lines[] = {
        "หมายเหตุ",
        fmt::format("1. สินค้าตามที่ระบุไว้ในเอกสารฉบับนี้ จำหน่ายโดยร้าน {} (เจ้าของผลิตภัณฑ์) "
                    "โปรดติดต่อเจ้าของผลิตภัณฑ์โดยตรงเพื่อชมสินค้าจริง",
                    shop.shopName),
        "2. ราคาที่ระบุไว้ในเอกสารฉบับนี้เป็นราคาโดยประมาณนำเสนอโดยเจ้าของผลิตภัณฑ์ "
        "ราคาซื้อขายจริงอาจแตกต่างจากราคาที่ระบุไว้ในเอกสารฉบับนี้",
        "3. ภาพสินค้าทั้งหมดที่ปรากฏในเอกสารฉบับนี้เป็นภาพที่สร้างขึ้นจากโปรแกรมคอมพิวเตอร์ ดังนั้น ภาพ สี ขนาด คุณภาพ "
        "รูปลักษณ์ และวัสดุ อาจคลาดเคลื่อนจากสินค้าจริงที่จำหน่ายโดยเจ้าของผลิตภัณฑ์",
        "4. เงื่อนไขการจัดส่ง ติดตั้ง รับประกันสินค้า เป็นไปตามนโยบายของเจ้าของผลิตภัณฑ์",
        "5. สินค้าทุกชิ้นมีจำนวนจำกัด โปรดติดต่อเจ้าของผลิตภัณฑ์โดยตรง เพื่อสอบถามรายละเอียดเพิ่มเติม"};
    Table notes{{520}, {}};
    for (const std::string& line : lines)
        notes.cells.push_back({.text = {{line, note}}, .borders = Cell::None, .padding = 0.5f});
    return notes;
}

/// The builder's own faces where they are installed. Ours are condensed, or the notes would not fit their lines. The
/// last folder has the letters of other scripts.
engine::print::Fonts FontsOf(const DesignGuide& guide) {
    const engine::Path share = engine::device::ShareFolder();
    return {.folders = {guide.installation / "Fonts/Quark", share / "guide-fonts", share / "fonts"},
            .families = "Quark,Noto Sans,Noto Sans Thai",
            .isCondensed = true};
}

}  // namespace

engine::Path DesignGuide::UsualInstallation() { return engine::device::ShareFolder() / "Assets"; }

Bytes DesignGuide::Print(const JsonZimbrel& catalogue) const {
    Pdf::Pages pages{.title = "Zimbrel Design Guide", .bottom = notesHeight + 4};
    pages.ending = [this, top = pages.size.y - notesHeight](Pdf& document) {
        Log("write on end of each page");
        document.Place(Notes(contacts), {notesLeft, top});
    };
    Pdf document(FontsOf(*this), pages);
    for (const Table& table : {Header(*this, catalogue.jsonControlProject), BlankLine(), ColumnHeadings()})
        document.Add(table);

    double total = 0;
    for (const auto [key, line] : lines) {
        document.Add(PriceRow(*this, line, ProductOf(line, catalogue.jsonControlProduct)));
        total += WholeBaht(line.total_price);
    }
    for (const Table& table : {Total(total), BlankLine(), ContactBox(contacts)}) document.Add(table);
    return document.Finish();
}
