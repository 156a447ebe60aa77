// Texts: the fonts and their sizes, lines that break, outlines and shadows, and the scripts of players' names.
#include "manual/flat_page.h"

namespace {

// Lays out samples of text in two columns, all of it once in on_build, with no state kept for
// later. The left column shows the same lines on a light and on a dark card, through one helper
// that takes the ink as its argument. The right column goes from text that has to fit a box,
// wrapped or cut off, to large outlined words and names in many scripts.
class TextPage final : public FlatPage {
public:
    TextPage() : FlatPage("text") {}

protected:
    void on_build() override {
        Row& page = middle().make<Row>(14);
        Column& left = page.make<Column>(6);
        // Both columns get the same stretch, so neither is favoured when the row shares out its
        // width.
        left.set_stretch(1);
        Panel& light = left.make<Panel>(card(hex("fdf6e6"), hex("7a4a0e")));
        fonts(light.make<Column>(2), INK);
        Panel& dark = left.make<Panel>(card(hex("2a2135"), hex("f0b429")));
        fonts(dark.make<Column>(2), LIGHT);

        Column& right = page.make<Column>(8);
        right.set_stretch(1);
        Panel& story = right.make<Panel>(card(hex("fdf6e6"), hex("7a4a0e")));
        Column& words = story.make<Column>(6);
        words.make<Label>("A line that is broken", TextStyle{pixel_font(), 19, INK});
        // The text mixes curly quotes, dashes, a fraction and one word far longer than the others,
        // so that wrapping meets both a break at a space and a break inside a word.
        words
            .make<Label>(
                "Esmeralda keeps her kettle on the boil — “Come in, come in!” — and 12 × ¼ of a Fire Crystal on the "
                "shelf above it. A word like Donaudampfschifffahrtsgesellschaftskapitänsmützenabzeichen-and-more is "
                "broken where it has to be.",
                TextStyle{nullptr, 14, INK_SOFT})
            .set_wraps();
        // One pair of brackets is markup and the other is plain words, side by side in the same
        // string.
        words.make<RichLabel>("Drag [b]Lightning Tower[/b] onto a slot [to give it a place].",
                              TextStyle{nullptr, 13, INK});
        Label& cut = words.make<Label>("What is longer than its box ends with a sign that there would be more",
                                       TextStyle{nullptr, 14, INK});
        // This label isn't set to wrap, so its text stays in one line and is cut at the width of
        // the box.
        cut.set_ellipsis();

        TextStyle title{pixel_font(), 34, hex("f0b429")};
        title.outline = 7;
        title.outline_colour = hex("7a4a0e");
        title.shadow = hex("1c1426").with_alpha(0.55f);
        title.shadow_offset = {0, 4};
        title.shadow_outline = 6;
        right.make<Label>("Quillhaven", title);
        // The outline is much heavier here in proportion: 24 at size 64 is 0.375 of the size,
        // while the title has 7 at 34, about 0.2.
        TextStyle number{pixel_font(), 64, hex("fdf6e6")};
        number.outline = 24;
        number.outline_colour = hex("2a2135");
        Row& row = right.make<Row>(20);
        row.make<Label>("3…2…1", number);
        Column& names = row.make<Column>(0);
        names.set_align(Align::FILL, Align::CENTRE);
        // Accented Latin, Greek beside Cyrillic, Hebrew and Arabic that run from right to left,
        // Chinese, Japanese and Korean, then Thai and Devanagari. No font is named in the style,
        // so one setting has to serve them all.
        for (const char* name : {"Óba Żółć Ștefan", "Ελένη Дмитрий", "שרה · سليم", "小明 さくら 민준", "สมชาย अनिल"})
            names.make<Label>(name, TextStyle{nullptr, 13, LIGHT});
    }

private:
    // Adds nine labels to the column: five sizes without a named font, three in the pixel font and
    // one in the tiny font.
    static void fonts(Column& column, const Colour& ink) {
        for (const float size : {9.0f, 11.0f, 13.0f, 14.0f, 16.0f})
            column.make<Label>("Ask Óba at her bench: first five flowers → ×12", TextStyle{nullptr, size, ink});
        for (const float size : {12.0f, 15.0f, 19.0f})
            column.make<Label>("Fire Crystal, first five flowers", TextStyle{pixel_font(), size, ink});
        column.make<Label>("Page 12/40", TextStyle{tiny_font(), 8, ink});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> text_page() { return std::make_unique<TextPage>(); }
