import { logger } from "@zorvy/signals";
import * as v from "valibot";

/**
 * The response of the service that selects promotions. Unknown properties are dropped, so the schema must include those
 * of all formats. Links and styles are validated where they are used.
 */
const text = v.optional(v.string());
const flag = v.optional(v.boolean());
const names = v.optional(v.array(v.string()));

export const PROMO_FORMATS = [
  "tooltip",
  "popup",
  "fullscreen",
  "custom",
  "topline",
  "banner",
  "space",
  "multistepPopup",
  "cornerPopup",
  "multistepSidebarCarousel",
  "sideSheet",
  "multistepFullscreen",
] as const;
export type PromoFormat = (typeof PROMO_FORMATS)[number];

/** The action of a button. If the main button has none, the properties of the promotion itself are used. */
const action = {
  link: text,
  erid: text,
  isMarvaneLink: flag,
  marvanePath: text,
  actionButtonPriceId: text,
  serviceAction: v.optional(v.object({ name: v.string(), args: v.optional(v.unknown()) })),
  isQuendoOuterPayLink: flag,
  quendoOuterPayProductId: v.optional(v.unknown()),
  quendoOuterPayProductPeriod: v.optional(v.unknown()),
  quendoOuterPayProductPriceId: v.optional(v.unknown()),
  quendoOuterPayProductSet: v.optional(v.unknown()),
};
export type PromoAction = v.InferOutput<v.ObjectSchema<typeof action, undefined>>;

const button = v.object({ ...action, isInUse: flag, view: text, priceButton: flag, isBack: flag, isForward: flag });
export type PromoButton = v.InferOutput<typeof button>;

/** The addresses of a picture by pixel density. */
const densities = v.object({ "1x": text, "1.5x": text, "2x": text, "3x": text, color: text });
export type DensityMap = v.InferOutput<typeof densities>;

const byTheme = v.optional(v.object({ dark: v.optional(densities), light: v.optional(densities) }));
export type PicturesByTheme = v.InferOutput<typeof byTheme>;

/** The conditions for a variant. A missing condition and "all" match everything. */
const variant = { name: text, platform: text, theme: text, langs: names, lang: text, orientation: text };
const picture = v.object({ ...variant, urls: v.optional(densities), color: text });

const animation = v.object({ ...variant, url: text, type: text, autoplay: flag, loop: flag });
export type PromoAnimation = v.InferOutput<typeof animation>;

const graphics = {
  pictureNames: names,
  images: v.optional(v.array(picture)),
  illustration: byTheme,
  animationNames: names,
};

const step = v.object({ ...graphics, leftButton: v.optional(button), rightButton: v.optional(button) });
export type PromoStep = v.InferOutput<typeof step>;

const formField = v.object({ condition: text, fieldName: text, placeholder: text });
const form = v.object({ fields: v.optional(v.array(formField)), audienceType: text });

/** The size of the pictures in the top line, as CSS lengths. */
const boxSizes = v.object({ widthDesktop: text, heightDesktop: text, widthTouch: text, heightTouch: text });

export const promoSchema = v.object({
  ...action,
  ...graphics,
  name: v.string(),
  /** 0 is marketing, 1 is a product. */
  type: v.optional(v.number()),
  keysetId: text,
  themeSource: text,
  showOnClickOn: text,
  showOnURL: v.optional(v.object({ string: v.string(), method: v.string() })),
  showOnEvent: text,
  saveTimestampOnClose: flag,

  leftButton: v.optional(button),
  rightButton: v.optional(button),
  firstButton: v.optional(button),
  secondButton: v.optional(button),
  actionButtonView: text,
  secondaryButtonView: text,
  priceButton: flag,
  oneLineButtons: flag,

  /** A string is the background colour of the top line. */
  background: v.optional(v.union([v.string(), v.unwrap(byTheme)])),
  backgroundTouch: byTheme,
  illustrationTouch: byTheme,
  illustrationTouchLandscape: byTheme,
  backgroundNames: names,
  backgroundCssNames: names,

  formUsersData: v.optional(form),
  isDisclaimerVisible: flag,
  hideAdDisclaimer: flag,

  steps: v.optional(v.array(step)),
  benefits: v.optional(v.array(v.object({ text: v.string(), icon: text }))),
  anchor: text,
  customAnchor: text,
  direction: text,

  textColor: text,
  iconLeftName: text,
  iconRightName: text,
  imageLeftName: text,
  imageRightName: text,
  imageLeftSvg: text,
  imageRightSvg: text,
  imageLeftPng: v.optional(densities),
  imageRightPng: v.optional(densities),
  imageContainerSize: v.optional(boxSizes),
  isShowButtonDetails: flag,
});
export type Promo = v.InferOutput<typeof promoSchema>;

export const selectedPromoSchema = v.object({
  promo: promoSchema,
  format: v.picklist(PROMO_FORMATS),
  isPersistent: v.optional(v.boolean(), false),
  selectorMetadata: v.optional(v.object({ queueName: text })),
});
export type SelectedPromo = v.InferOutput<typeof selectedPromoSchema>;

/** The pictures and animations that promotions refer to by name. */
export const imageStoreSchema = v.object({
  pictures: lenientListSchema(picture),
  backgrounds: lenientListSchema(picture),
  backgroundsCss: lenientListSchema(v.object({ name: text, theme: text, css: text })),
  icons: lenientListSchema(v.object({ ...variant, url: text })),
  animations: lenientListSchema(animation),
});
export type ImageStore = v.InferOutput<typeof imageStoreSchema>;

/** Drops malformed items, and logs the reasons. */
export function lenientListSchema<Schema extends v.GenericSchema>(schema: Schema) {
  return v.pipe(
    v.optional(v.array(v.unknown()), []),
    v.transform((items) =>
      items.flatMap((item): v.InferOutput<Schema>[] => {
        const { success, output, issues } = v.safeParse(schema, item);
        if (success) return [output];
        const faults = issues.map((issue) => `${v.getDotPath(issue) ?? "all of it"}: ${issue.message}`);
        logger.warn("Something that promotions need is left out", "service", { additional: { faults } });
        return [];
      }),
    ),
  );
}

export interface QueueSelection {
  readonly selectedPromos: readonly SelectedPromo[];
  readonly isSelected: boolean;
}
