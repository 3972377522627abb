/*
 * Supplies sample data for promotions: texts in two languages, generated pictures and settings for
 * the formats. The exports refer to one another by plain strings: the settings name pictures such
 * as "papers", the backgrounds "sky" and "dawn" and the icon "star" from `exampleImages`, while
 * benefits name text keys such as "room" from `exampleTranslations`. Nothing here checks that they
 * match, so a name must be changed in both places. Everything is built once, when the module is
 * loaded, and the pictures are data URLs that need no request to a server.
 */
import type { ImageStore, Promo, PromoFormat } from "./Promo.ts";

/**
 * Both languages are required, so a text that lacks one is a type error. The keys are arbitrary
 * strings, so a misspelt key isn't.
 */
type Texts = Readonly<Record<string, { readonly ru: string; readonly en: string }>>;

/** The texts of the examples, by key. */
const own: Texts = {
  Title: { ru: "Больше места для документов", en: "More room for documents" },
  Description: {
    ru: "Таблицы, тексты и черновики команды поместятся в одном месте и не потеряются.",
    en: "The team’s tables, texts and drafts fit into one place, and none gets lost.",
  },
  ActionButton: { ru: "Попробовать", en: "Try it" },
  CancelButton: { ru: "Не сейчас", en: "Not now" },
  ButtonText: { ru: "Подробнее", en: "Details" },
  ActionButtonCustomText: { ru: "Подключить за", en: "Get it for" },
  ActionButtonCrossedPrice: { ru: "399 ₽", en: "$9" },
  ActionButtonActualPrice: { ru: "199 ₽", en: "$4" },
  ActionButtonInfoText: { ru: "в месяц, отмена в любой момент", en: "a month, cancel at any time" },
  "Title_step:1": { ru: "Комментарии рядом с текстом", en: "Comments beside the text" },
  "Title_step:2": { ru: "Ответы приходят сразу", en: "Answers come at once" },
  "Title_step:3": { ru: "Всё готово", en: "All is ready" },
  "Description_step:1": { ru: "Выделите слово и напишите, что изменить.", en: "Select a word and say what to change." },
  "Description_step:2": { ru: "Соавторы увидят вопрос, не закрывая документ.", en: "Others see it without leaving." },
  "Description_step:3": { ru: "Осталось пригласить коллег.", en: "Now invite your colleagues." },
  "ActionButton_step:1": { ru: "Дальше", en: "Next" },
  "ActionButton_step:2": { ru: "Дальше", en: "Next" },
  "ActionButton_step:3": { ru: "Пригласить", en: "Invite" },
  "CancelButton_step:2": { ru: "Назад", en: "Back" },
  "CancelButton_step:3": { ru: "Назад", en: "Back" },
  room: { ru: "1 ТБ для файлов", en: "1 TB for files" },
  history: { ru: "История изменений за год", en: "A year of earlier versions" },
  support: { ru: "Быстрые ответы поддержки", en: "Quick answers from support" },
};

/**
 * These texts go into a keyset of their own, apart from those of the promotion.
 */
const common: Texts = {
  Close: { ru: "Закрыть", en: "Close" },
  ButtonPriceText: { ru: "Подключить", en: "Get it" },
  adForDisclaimer: { ru: "Реклама", en: "Advertisement" },
  adPromoDisclaimer: { ru: "Реклама. ООО «Пример»", en: "Advertisement. Example Ltd." },
};

/**
 * Keeps the keys and nests each text deeper: `{ Close: { ru: "Закрыть", en: "Close" } }` becomes
 * `{ Close: { translations: { ru: { form: "Закрыть" }, en: { form: "Close" } } } }`.
 */
function keysOf(texts: Texts) {
  return Object.fromEntries(
    Object.entries(texts).map(([key, { ru, en }]) => [key, { translations: { ru: { form: ru }, en: { form: en } } }]),
  );
}

/**
 * The examples set no `keysetId`, and in that case `PromoRenderer` passes the promotion's name as
 * the ID of its keyset.
 */
export const exampleTranslations = {
  keysets: { promo_example: { keys: keysOf(own) }, common: { keys: keysOf(common) } },
};

/** Draws a few sheets of paper on a coloured background. */
function drawing(width: number, height: number, hue: number, lightness: number): string {
  // Each sheet is shifted by 10% of the width and 8% of the height, so it partly covers the one
  // before. In a picture of 480 × 300, the sheets start at (120, 60), (168, 84) and (216, 108).
  // The last one ends at 77% of the width and 96% of the height, so a fourth would be cut off at
  // the bottom.
  const sheet = (index: number) => {
    const [x, y] = [width * (0.25 + index * 0.1), height * (0.2 + index * 0.08)];
    // The places are fractions of the picture's height, not of the sheet's. With a height of 300,
    // the lines are 60, 105 and 150 below the top of a sheet that is 180 high, so a place must
    // stay below 0.6.
    const lines = [0.2, 0.35, 0.5].map(
      (place) =>
        `<rect x="${x + 12}" y="${y + height * place}" width="${width * 0.22}" height="4" rx="2" fill="hsl(${hue} 30% 70%)"/>`,
    );
    // SVG paints elements in their order, so the lines must follow the white sheet or it would
    // hide them.
    return `<rect x="${x}" y="${y}" width="${width * 0.32}" height="${height * 0.6}" rx="8" fill="white" stroke="hsl(${hue} 40% 60%)"/>${lines.join("")}`;
  };
  // The background comes first for the same reason. Only its colour depends on `lightness`; the
  // sheets stay white in the dark theme too.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><rect width="100%" height="100%" fill="hsl(${hue} 45% ${lightness}%)"/>${[0, 1, 2].map(sheet).join("")}</svg>`;
  // The colours contain `%`, which would start an escape sequence in a URL. Encoding turns `30%`
  // into `30%25`.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/**
 * The circle is centred at (700, 80) with a radius of 180, so the top and right edges crop it. Its
 * hue is 20 degrees further, for example 235 on a ground of 215, and it lets 40% of the ground
 * through.
 */
function ground(hue: number, lightness: number): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="600"><rect width="800" height="600" fill="hsl(${hue} 45% ${lightness}%)"/><circle cx="700" cy="80" r="180" fill="hsl(${hue + 20} 55% ${lightness}% / 0.6)"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/**
 * Has its own colours. Benefits contain this URL itself, whereas `star` is referred to by its name
 * in `exampleImages.icons`.
 */
const tick = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24"><circle cx="12" cy="12" r="11" fill="hsl(150 45% 45%)"/><path d="m7 12 4 4 7-8" fill="none" stroke="white" stroke-width="2"/></svg>')}`;

/** A shape for icons that have the colour of the text. */
const star = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24"><path d="m12 2 3 7 7 .6-5.3 4.7 1.6 7.200L12 17.7 5.7 21.500l1.6-7.200L2 9.600 9 9z"/></svg>')}`;

/** A rotating square. */
const lottie = {
  v: "5.7.0",
  fr: 30,
  ip: 0,
  op: 90,
  w: 200,
  h: 200,
  assets: [],
  layers: [
    {
      ty: 4,
      ip: 0,
      op: 90,
      st: 0,
      ks: {
        o: { a: 0, k: 100 },
        r: {
          a: 1,
          k: [
            { t: 0, s: [0], i: { x: [1], y: [1] }, o: { x: [0], y: [0] } },
            { t: 90, s: [360] },
          ],
        },
        p: { a: 0, k: [100, 100, 0] },
        a: { a: 0, k: [0, 0, 0] },
        s: { a: 0, k: [100, 100, 100] },
      },
      shapes: [
        {
          ty: "gr",
          it: [
            { ty: "rc", p: { a: 0, k: [0, 0] }, s: { a: 0, k: [90, 90] }, r: { a: 0, k: 14 } },
            { ty: "fl", c: { a: 0, k: [0.3, 0.5, 0.9, 1] }, o: { a: 0, k: 100 } },
            {
              ty: "tr",
              p: { a: 0, k: [0, 0] },
              a: { a: 0, k: [0, 0] },
              s: { a: 0, k: [100, 100] },
              r: { a: 0, k: 0 },
              o: { a: 0, k: 100 },
            },
          ],
        },
      ],
    },
  ],
};

/**
 * The lightness is a percentage for `hsl()`. `as const` keeps the type of `theme` as "light" or
 * "dark" instead of `string`.
 */
const themes = [
  { theme: "light", lightness: 88 },
  { theme: "dark", lightness: 26 },
] as const;

/**
 * A name alone doesn't identify a picture or background: "papers" has four entries, one for each
 * pair of theme and orientation, and "sky" and "dawn" have one for each theme. The icon and the
 * animation don't depend on the theme.
 */
export const exampleImages: ImageStore = {
  pictures: themes.flatMap(({ theme, lightness }) => [
    { name: "papers", theme, orientation: "portrait", urls: { "1x": drawing(480, 300, 215, lightness) } },
    { name: "papers", theme, orientation: "landscape", urls: { "1x": drawing(300, 480, 215, lightness) } },
  ]),
  backgrounds: themes.map(({ theme, lightness }) => ({
    name: "sky",
    theme,
    color: `hsl(215 45% ${lightness}%)`,
    urls: { "1x": ground(215, lightness) },
  })),
  backgroundsCss: themes.map(({ theme, lightness }) => ({
    name: "dawn",
    theme,
    css: `linear-gradient(180deg, hsl(30 60% ${lightness}%), hsl(215 45% ${lightness}%))`,
  })),
  icons: [{ name: "star", url: star }],
  animations: [
    {
      name: "turning",
      type: "Lottie",
      url: `data:image/lottie+json,${encodeURIComponent(JSON.stringify(lottie))}`,
      autoplay: true,
      loop: true,
    },
  ],
};

/**
 * Shared by several examples. Those that need more settings spread it into a new object, so the
 * others aren't affected.
 */
const link = { isInUse: true, link: "https://example.com/plans?from=editor" };
/**
 * Names an action of the page instead of an address. `PromoRenderer` hands the page's
 * `serviceActions` to the formats.
 */
const greet = { isInUse: true, serviceAction: { name: "greet", args: { loud: true } } };
/**
 * The order matches the text keys that end in `_step:1` to `_step:3`. The first step has no button
 * to go back, and accordingly there is no text `CancelButton_step:1`. Both multistep formats use
 * this same array.
 */
const steps: Promo["steps"] = [
  { pictureNames: ["papers"], rightButton: { isForward: true } },
  { pictureNames: ["papers"], leftButton: { isBack: true }, rightButton: { isForward: true } },
  { pictureNames: ["papers"], leftButton: { isBack: true }, rightButton: greet },
];

/** An example for each supported format. */
export const examplePromos: { readonly [Format in PromoFormat]?: Omit<Promo, "name"> } = {
  topline: {
    iconLeftName: "star",
    imageContainerSize: { widthDesktop: "24px", heightDesktop: "24px", widthTouch: "20px", heightTouch: "20px" },
    isShowButtonDetails: true,
    link: link.link,
  },
  tooltip: { anchor: "#anchor", direction: "bottom", pictureNames: ["papers"], leftButton: link, rightButton: {} },
  popup: { pictureNames: ["papers"], rightButton: link },
  cornerPopup: { pictureNames: ["papers"], leftButton: { ...link, view: "brand" }, rightButton: { view: "pseudo" } },
  multistepPopup: { steps },
  sideSheet: {
    pictureNames: ["papers"],
    backgroundCssNames: ["dawn"],
    benefits: ["room", "history", "support"].map((text) => ({ text, icon: tick })),
    firstButton: { ...link, priceButton: true, view: "brand" },
    secondButton: { view: "pseudo" },
  },
  fullscreen: {
    pictureNames: ["papers"],
    backgroundNames: ["sky"],
    benefits: ["room", "history", "support"].map((text) => ({ text, icon: tick })),
    isMarvaneLink: true,
    actionButtonPriceId: "price-1",
    priceButton: true,
  },
  multistepFullscreen: { backgroundNames: ["sky"], steps },
};
