/*
 * Tests what pictures, packs, meshes, textures and materials make of good and of damaged data. The
 * bytes are mostly made in memory, by encoding a small two-coloured flag or saving a mesh, and are
 * then cut, altered or handed on as they are. Some damage must be refused and some replaced by a
 * default, and whatever is accepted must hold together. The pack and material tests go on to whole
 * objects and their renderers.
 */
#include "engine/assets/Pack.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/scenes/Prefab.h"
#include "tests/engine/pictures/TrialRoom.h"
#include "tests/support/LoopTest.h"

#include <random>

namespace engine {
namespace {

using PictureAssets = test::LoopTest;

/// Red above, half see-through blue below.
Picture Flag(int width = 48, int height = 32) {
    Picture flag(width, height);
    // Rows count from the top: at the default size red fills 0 to 15 and blue 16 to 31.
    flag.Paste(Picture(width, height / 2, {1, 0, 0, 1}), 0, 0);
    flag.Paste(Picture(width, height / 2, {0, 0, 1, 0.5f}), 0, height / 2);
    return flag;
}

/// Two red pixels.
const Bytes webp{'R', 'I', 'F', 'F', 28, 0, 0, 0, 'W', 'E', 'B',  'P',  'V',  'P',  '8',  'L',  15,   0,
                 0,   0,   47,  1,   0,  0, 0, 7, 16,  253, 0x8f, 0xfe, 0x07, 0x22, 0xa2, 0xff, 0x01, 0};

TEST_F(PictureAssets, PngKeepsEveryByteAndJpegLaysItOnWhite) {
    EXPECT_TRUE(std::ranges::equal(Picture::Decode(Flag().ToPng()).value().Rgba(), Flag().Rgba()));

    const Picture jpeg = Picture::Decode(Flag().ToJpeg()).value();
    EXPECT_NEAR(jpeg.At(5, 3).r, 1, 0.03);
    EXPECT_NEAR(jpeg.At(5, 3).g, 0, 0.03);
    // JPEG has no transparency, so the half see-through blue is mixed with white: green becomes
    // 0.5 * 0 + 0.5 * 1 = 0.5, and alpha reads as 1. The tolerance is for the lossy compression.
    EXPECT_NEAR(jpeg.At(5, 28).g, 0.5, 0.03);
    EXPECT_EQ(jpeg.At(5, 28).a, 1);
}

TEST_F(PictureAssets, WhatIsNoWholePictureIsNone) {
    EXPECT_FALSE(Sprite::FromFile(ToBytes("<html>Not found</html>")));
    // Cuts each file to nothing, to 20 bytes, to half, and to all but the last 6 bytes. Even the
    // nearly whole one must give no picture rather than one that is partly filled.
    for (const Bytes& file : {Flag().ToPng(), Flag().ToJpeg(), webp})
        for (const std::size_t length : {std::size_t(0), std::size_t(20), file.size() / 2, file.size() - 6})
            EXPECT_FALSE(Picture::Decode(ByteView(file).first(length))) << length << " of " << file.size();
}

TEST_F(PictureAssets, AWebpPictureBeyondTheLimitIsNotDrawn) {
    Bytes file = webp;
    std::ranges::copy(Bytes{0xff, 0xff, 0xff, 0x0f}, &file[21]);  // 16384 pixels each way
    EXPECT_FALSE(Picture::Decode(file));
}

TEST_F(PictureAssets, OnlyPhotographsAreReadWhateverElseTheSystemKnows) {
    const std::optional<Picture> red = Picture::Decode(webp);
    // Also shows that the untouched WebP file can be read, so its refusal in the tests above is
    // due to the damage.
    ASSERT_TRUE(red);
    EXPECT_EQ(red->At(1, 0), (Color{1, 0, 0, 1}));
    const char* drawing = R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path d="M0 0h9v9"/></svg>)";
    EXPECT_FALSE(Picture::Decode(ToBytes(drawing))) << "some have no end";
}

TEST_F(PictureAssets, APhotographIsTurnedUprightAsItsCameraNoted) {
    Bytes file = Flag().ToJpeg();
    const Bytes turnRight{0xff, 0xe1, 0, 34,   'E', 'x', 'i', 'f', 0, 0, 'M', 'M', 0, 42, 0, 0, 0, 8,
                          0,    1,    1, 0x12, 0,   3,   0,   0,   0, 1, 0,   6,   0, 0,  0, 0, 0, 0};
    // The Exif segment goes right behind the two-byte marker that starts a JPEG file, ahead of the
    // other segments.
    file.insert(file.begin() + 2, turnRight.begin(), turnRight.end());
    const Picture picture = Picture::Decode(file).value();
    // Upright, the 48 by 32 picture is 32 by 48. Its top edge has moved to the right, so x = 28
    // now lies in the red half, which has almost no green.
    EXPECT_EQ(picture.Width(), 32);
    EXPECT_LT(picture.At(28, 5).g, 0.1);
}

TEST_F(PictureAssets, FittingKeepsTheShapeAndNeverEnlarges) {
    const Picture small = Flag(2000, 1000).Fitted(50);
    EXPECT_EQ(std::pair(small.Width(), small.Height()), std::pair(50, 25));
    EXPECT_EQ(small.At(10, 3), (Color{1, 0, 0, 1}));
    EXPECT_EQ(Flag().Fitted(512).Width(), 48);
    // Nine columns from 40 on would need column 48, but the last one is 47.
    EXPECT_THROW(Flag().Cut(40, 0, 9, 1), std::out_of_range);
}

TEST_F(PictureAssets, AFileIsReadInHalfItsSizeUntilItFits) {
    // Sizes come from halving alone: a limit of 400 leaves the width at 400, 399 already brings it
    // down to 200, and 100 takes two halvings.
    for (const Bytes& file : {Flag(400, 200).ToPng(), Flag(400, 200).ToJpeg()})
        for (const auto& [longest, width] : {std::pair(400, 400), {399, 200}, {100, 100}}) {
            const Picture picture = Picture::Decode(file, longest).value();
            EXPECT_EQ(std::pair(picture.Width(), picture.Height()), std::pair(width, width / 2));
            EXPECT_GT(picture.At(5, 3).r, 0.95f);
        }
}

TEST_F(PictureAssets, ARoomComesOutOfItsPackAsItWentIn) {
    const test::TrialRoom room;
    room.floor->sharedMaterials[0]->mainTexture = Sprite::FromPixels(Flag());
    const Bytes pack = WritePack({Prefab::Of(*room.root)});

    const auto loaded = Pack::Open(pack)->First<Prefab>()->Build();
    const auto floor = loaded->FindInChildren<MeshRenderer>(Hidden::Include);
    EXPECT_EQ(floor->WorldBounds().Size(), Vector3(4, 0, 4));
    EXPECT_EQ(floor->sharedMaterials[0]->mainTexture->Pixels().At(0, 0), (Color{1, 0, 0, 1}));
    EXPECT_EQ(loaded->Find<RoomLight>()->stored->values, room.light->stored->values);
    // Writing the loaded room again must give the same bytes, which also covers stored values that
    // are not compared one by one above.
    EXPECT_EQ(WritePack({Prefab::Of(*loaded)}), pack);
}

TEST_F(PictureAssets, ADamagedMeshIsRefusedOrSound) {
    MeshData data;
    data.AddBox({{0, 0, 0}, {1, 2, 3}});
    // Goes into part 1, beside the box in part 0, so the payload to be damaged describes more than
    // one part.
    data.AddQuad({}, {1, 0, 0}, {0, 1, 0}, {0, 0}, {1, 1}, 1);
    const Bytes payload = Mesh(data).SavePayload();
    std::mt19937 random(1);
    int refused = 0;
    for (int trial = 0; trial < 2000; ++trial) {
        Bytes damaged = payload;
        // Odd trials put in a random byte, even ones 0x7f, which as the high byte of a float makes
        // it huge, infinite or not a number. Each fifth trial is cut short as well.
        damaged[random() % damaged.size()] = std::uint8_t(trial % 2 ? random() : 0x7f);
        if (trial % 5 == 0) damaged.resize(random() % damaged.size());
        Mesh mesh;
        try {
            mesh.LoadPayload(damaged);
        } catch (const std::exception&) {
            ++refused;
            continue;
        }
        // A mesh that loads in spite of the damage must be usable: a normal for each position,
        // finite bounds, and no index past the last position.
        ASSERT_EQ(mesh.Normals().size(), mesh.Positions().size());
        ASSERT_TRUE(std::isfinite(Length(mesh.LocalBounds().Size())));
        for (const std::uint32_t corner : mesh.Indices()) ASSERT_LT(corner, mesh.Positions().size());
    }
    // 2000 / 5 = 400 trials are cut short. Even if all of those are refused, at least one with
    // nothing but a wrong byte has to be refused too.
    EXPECT_GT(refused, 400);

    MeshData withEmptyPart;
    // With the box in part 1 and nothing in part 0, the first part is empty, which the constructor
    // refuses.
    withEmptyPart.AddBox({{0, 0, 0}, {1, 2, 3}}, 1);
    EXPECT_THROW(Mesh{withEmptyPart}, std::invalid_argument);
}

TEST_F(PictureAssets, ATextureThatTurnsOutDamagedReadsAsADefaultPicture) {
    Bytes payload = Sprite::FromPixels(Flag())->SavePayload();
    // The first 40 bytes stay whole. Loading the rest as zeros must not throw: the damage shows up
    // as one logged error, and Pixels still gives a picture.
    std::fill(payload.begin() + 40, payload.end(), 0);
    Texture texture;
    texture.LoadPayload(payload);
    EXPECT_FALSE(texture.Pixels().IsEmpty());
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("cannot be decoded")));
}

TEST_F(PictureAssets, OwnMaterialsAreCopiedOnceAndLeaveTheSharedOneAlone) {
    const auto shared = test::Paint({1, 0, 0});
    const auto first = test::AddBox(world.Root(), {}, {1, 1, 1}, shared),
               second = test::AddBox(world.Root(), {}, {1, 1, 1}, shared);
    // From here on, first has copies of its own, so the change below must not reach second, which
    // still uses the shared material.
    const auto own = first->Materials();
    own[0]->SetFloat("_Glossiness", 0.9f);
    EXPECT_EQ(second->sharedMaterials[0]->smoothness, 0.4f);

    first->SetMaterials({test::Paint({}, shaders::shadowOnly)});
    // Handing the own materials back must keep these very objects; another copy would cut off the
    // reference held here.
    first->SetMaterials(own);
    EXPECT_EQ(first->FirstMaterial(), own[0]);
    // A copied object gets a material of its own, or changing one object would change the look of
    // the other.
    EXPECT_NE(first->Owner().Copy(world.Root())->Find<MeshRenderer>()->FirstMaterial(), own[0]);
    // The misspelt name is intended: an unknown property must throw and not be ignored.
    EXPECT_THROW(own[0]->SetFloat("_Glosiness", 1), std::invalid_argument);
}

}  // namespace
}  // namespace engine
