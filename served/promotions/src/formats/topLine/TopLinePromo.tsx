/*
 * Renders a promotion as one wide button with text, optional details and a picture on either side.
 * Each picture is looked up by name in the image store from the context, with the promotion's own
 * picture as the fallback, and `Side` decides whether and how to draw it. Colours, lengths and
 * mask addresses come from the promotion's data, so they pass through the `safe…` helpers before
 * they reach a style.
 */
import { classNames, Icon } from "@zorvy/design-system";
import { type CSSProperties, useContext } from "react";
import { EnvironmentContext, ImagesContext, ThemeContext } from "../../content/contexts.ts";
import type { FormatProps } from "../../content/FormatProps.ts";
import { getImageSources, type ImageSources } from "../../content/pictures.ts";
import { safeColor, safeGradient, safeLength, safePictureUrl } from "../../content/safeStyle.ts";
import { useTexts } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Image } from "../../kit/Image.tsx";
import { Link } from "../../kit/Link.tsx";
import { Text } from "../../kit/Text.tsx";
import type { Promo } from "../../records/Promo.ts";
import { TopLineDisclaimer } from "./TopLineDisclaimer.tsx";
import "./TopLinePromo.css";

/** A permanent bar above the page. Clicking it anywhere opens its link. */
export function TopLinePromo({ promo, onAction }: FormatProps) {
  const { theme } = useContext(ThemeContext);
  const { pictures, icons } = useContext(ImagesContext).imageStore;
  const textOf = useTexts();
  // The promotion itself serves as the action. The empty `onDeactivate` and `deactivateOnAction:
  // false` keep the bar in place after a click, so it can be clicked again.
  const click = useActionButton({ action: promo, onDeactivate() {}, onAction, deactivateOnAction: false });

  // An icon in the store wins over `imageLeftSvg`, and a picture in the store over `imageLeftPng`.
  // With `iconLeftName: ""`, for example, the lookup gives `undefined` and `imageLeftSvg` is used.
  const left = {
    mask: safePictureUrl(findByName(icons, promo.iconLeftName)?.url ?? promo.imageLeftSvg),
    image: getImageSources(findByName(pictures, promo.imageLeftName)?.urls ?? promo.imageLeftPng),
  };
  const right = {
    mask: safePictureUrl(findByName(icons, promo.iconRightName)?.url ?? promo.imageRightSvg),
    image: getImageSources(findByName(pictures, promo.imageRightName)?.urls ?? promo.imageRightPng),
  };
  const style = {
    "--topline-background": safeGradient(promo.background),
    "--topline-text-color": safeColor(promo.textColor),
  };
  // The right picture gives way if `isDisclaimerVisible` is set. The disclaimer itself depends on
  // `hideAdDisclaimer` instead, and is a sibling of the button, so clicks on it don't reach
  // `click`.
  return (
    <div
      className={classNames(cnTheme(theme), "promo-top-line")}
      style={style as CSSProperties}
      data-promo-name={promo.name}
      data-test-id="promotopline"
    >
      <Link as="button" type="button" className="promo-top-line-link" onClick={() => click()}>
        <Side {...left} sizes={promo.imageContainerSize} />
        <Text className="promo-top-line-text">{textOf("Title")}</Text>
        {promo.isShowButtonDetails && (
          <span className="promo-top-line-details">
            {textOf("ButtonText")}
            <Icon name="chevronRight" size="xs" />
          </span>
        )}
        {!promo.isDisclaimerVisible && <Side {...right} sizes={promo.imageContainerSize} />}
      </Link>
      {!promo.hideAdDisclaimer && <TopLineDisclaimer erid={promo.erid} />}
    </div>
  );
}

interface SideProps {
  /** Drawn in the colour of the text. Takes precedence over `image`. */
  mask: string | undefined;
  image: ImageSources | undefined;
  sizes: Promo["imageContainerSize"];
}

/** A picture next to the text. Hidden if it has no size. */
function Side({ mask, image, sizes }: SideProps) {
  const isTouch = useContext(EnvironmentContext).platform === "touch";
  if (!sizes || !(mask || image)) return null;
  const style = {
    width: safeLength(isTouch ? sizes.widthTouch : sizes.widthDesktop),
    height: safeLength(isTouch ? sizes.heightTouch : sizes.heightDesktop),
  };
  return (
    <span className="promo-top-line-side" style={style}>
      {mask ? <span className="promo-top-line-mask" style={{ maskImage: mask }} /> : <Image {...image} />}
    </span>
  );
}

/**
 * Without a name, nothing is searched. Otherwise an `undefined` name would match the first item
 * that has no name either. Of several items with the same name, the first one wins.
 */
function findByName<T extends { readonly name?: string | undefined }>(items: readonly T[], name: string | undefined) {
  return name ? items.find((item) => item.name === name) : undefined;
}
