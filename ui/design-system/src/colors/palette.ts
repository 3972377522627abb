/*
 * Defines the palette as one flat list and derives a colour's name from its position there. The
 * index gives a row and a column, the column selects the hue and the row its shade, and `shadeOf`
 * joins both into a translated phrase. The order of `HUES`, `PALETTE` and `SHADES` must therefore
 * stay in step.
 */
import { createMessages, getLocale } from "@zorvy/i18n";

const { t } = createMessages({
  black: { ru: "Чёрный", en: "Black", tr: "Siyah", kk: "Қара" },
  white: { ru: "Белый", en: "White", tr: "Beyaz", kk: "Ақ" },
  gray: { ru: "Серый", en: "Grey", tr: "Gri", kk: "Сұр" },
  maroon: { ru: "Бордовый", en: "Maroon", tr: "Bordo", kk: "Күрең қызыл" },
  red: { ru: "Красный", en: "Red", tr: "Kırmızı", kk: "Қызыл" },
  orange: { ru: "Оранжевый", en: "Orange", tr: "Turuncu", kk: "Қызғылт сары" },
  yellow: { ru: "Жёлтый", en: "Yellow", tr: "Sarı", kk: "Сары" },
  green: { ru: "Зелёный", en: "Green", tr: "Yeşil", kk: "Жасыл" },
  teal: { ru: "Бирюзовый", en: "Teal", tr: "Turkuaz", kk: "Көгілдір жасыл" },
  sky: { ru: "Голубой", en: "Sky blue", tr: "Gök mavisi", kk: "Көгілдір" },
  blue: { ru: "Синий", en: "Blue", tr: "Mavi", kk: "Көк" },
  violet: { ru: "Фиолетовый", en: "Violet", tr: "Mor", kk: "Күлгін" },
  pink: { ru: "Розовый", en: "Pink", tr: "Pembe", kk: "Қызғылт" },
  pale: { ru: "Бледно-{hue}", en: "Pale {hue}", tr: "Soluk {hue}", kk: "Бозғылт {hue}" },
  light: { ru: "Светло-{hue}", en: "Light {hue}", tr: "Açık {hue}", kk: "Ашық {hue}" },
  dark: { ru: "Тёмно-{hue}", en: "Dark {hue}", tr: "Koyu {hue}", kk: "Қою {hue}" },
  darkest: { ru: "Очень тёмный {hue}", en: "Very dark {hue}", tr: "Çok koyu {hue}", kk: "Өте қою {hue}" },
});

/**
 * One hue for each column of the palette, from left to right. The row of greys doesn't use them.
 */
const HUES = ["maroon", "red", "orange", "yellow", "green", "teal", "sky", "blue", "violet", "pink"] as const;

export const PALETTE_COLUMNS = HUES.length;

/** The rows are: greys, pure colours, and shades of the pure colours from light to dark. */
export const PALETTE: readonly string[] = `
  #000000 #262626 #404040 #595959 #7F7F7F #A6A6A6 #BFBFBF #D9D9D9 #F2F2F2 #FFFFFF
  #A50021 #FF0000 #FF8C00 #FFFF00 #00C040 #00C8B4 #00AEFF #0000FF #8A2BE2 #FF2D9B
  #F3DADF #FDDEDC #FEE8D1 #FFF6CC #DCF2DE #D5F2EE #D9EEFB #DDE4FA #E9DFF9 #FBDDEC
  #DFA3AF #F8ABA6 #FBC68F #FFE88A #A6DDAE #98DED4 #9FD3F4 #A9BBF2 #C7AEF0 #F4A9CF
  #BE5A70 #EE655D #F5A044 #FAD23C #5BBA6F #45BCAD #4DAEE8 #6283E4 #9B6FE0 #E666A8
  #851B32 #C62D25 #CC7010 #CCA000 #27863F #17887B #1679B8 #2F50BD #6B3AB8 #B82D75
  #520F1E #7F1A15 #82460A #806400 #165226 #0D544C #0C4A73 #1B3078 #422175 #751A49`
  .trim()
  .split(/\s+/);

/** The shade of each row relative to the pure colours. */
const SHADES = ["plain", "plain", "pale", "light", "plain", "dark", "darkest"] as const;

/**
 * Returns the name of a colour for screen readers and tooltips: a description and the code for most colours of the
 * palette, and only the code for others.
 */
export function colorName(color: string): string {
  // The search is exact, so a code in lowercase counts as unknown and is returned unchanged.
  const index = PALETTE.indexOf(color);
  if (index < 0) return color;
  if (index === 0) return t("black");
  if (index === PALETTE_COLUMNS - 1) return t("white");
  // "#1B3078" has the index 67, which gives row 6 and column 7: "darkest" and "blue".
  const [row, column] = [Math.floor(index / PALETTE_COLUMNS), index % PALETTE_COLUMNS];
  const hue = HUES[column]!;
  // Black and white have returned above, so columns 1 to 3 are dark, 4 is plain and 5 to 8 are
  // light. The code tells apart greys that share a name.
  if (row === 0) return `${shadeOf("gray", column < 4 ? "dark" : column > 4 ? "light" : "plain")} ${color}`;
  // Light maroon is called pink.
  return `${shadeOf(hue === "maroon" && row > 1 && row < 5 ? "pink" : hue, SHADES[row]!)} ${color}`;
}

/**
 * "plain" has no message of its own and yields the bare hue. Otherwise the hue goes into the
 * phrase in lowercase, as in "Pale pink". The locale matters because Turkish, for example, has its
 * own lowercase for "I".
 */
function shadeOf(hue: "gray" | (typeof HUES)[number], shade: (typeof SHADES)[number]): string {
  return shade === "plain" ? t(hue) : t(shade, { hue: t(hue).toLocaleLowerCase(getLocale()) });
}
