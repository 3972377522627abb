import { parsePictureUrl } from "@zorvy/services-menu";
import { useContext } from "react";
import type { DensityMap, PicturesByTheme, Promo, PromoAnimation } from "../records/Promo.ts";
import { EnvironmentContext, ImagesContext, TranslationsContext } from "./contexts.ts";
import { findImage, type ImageRequirements } from "./findImage.ts";
import { safeColor } from "./safeStyle.ts";
import { useThemeType } from "./useThemeType.ts";

/** The attributes of an `<img>` element. */
export interface ImageSources {
  readonly src: string;
  readonly srcSet: string;
}

export interface AnimationSource extends Pick<PromoAnimation, "type" | "autoplay" | "loop"> {
  readonly src: string;
}

/**
 * Returns the best matching picture for the user, chosen from those whose names are listed and those in the promotion
 * or step itself.
 */
export function useIllustration(
  { pictureNames, images = [] }: Pick<Promo, "pictureNames" | "images">,
  fallback?: PicturesByTheme,
  orientation?: "landscape" | "portrait",
): ImageSources | undefined {
  const { pictures } = useContext(ImagesContext).imageStore;
  const wanted = useImageRequirements(orientation);
  const named = findByNames(pictures, pictureNames);
  const best = findImage(named.length ? named : images, wanted);
  return getImageSources(best?.urls) ?? getImageSources(fallback?.[wanted.theme]);
}

/** Returns the background of a promotion. Both properties may be `undefined`. */
export function useBackground(names: readonly string[] | undefined, fallback?: Promo["background"]) {
  const { backgrounds } = useContext(ImagesContext).imageStore;
  const wanted = useImageRequirements();
  const best = findImage(findByNames(backgrounds, names), wanted);
  const old = typeof fallback === "object" ? fallback[wanted.theme] : undefined;
  return {
    image: getImageSources(best?.urls) ?? getImageSources(old),
    color: safeColor(best?.color) ?? safeColor(old?.color),
  };
}

export function useAnimation(names: readonly string[] | undefined): AnimationSource | undefined {
  const { animations } = useContext(ImagesContext).imageStore;
  const best = findImage(findByNames(animations, names), useImageRequirements());
  const src = parsePictureUrl(best?.url);
  return best && src ? { src, type: best.type, autoplay: best.autoplay, loop: best.loop } : undefined;
}

/** Returns the addresses of a picture in all densities. `src` is the highest, for browsers without `srcset`. */
export function getImageSources(densities: DensityMap | undefined): ImageSources | undefined {
  const addresses = (["3x", "2x", "1.5x", "1x"] as const).flatMap((density) => {
    const address = parsePictureUrl(densities?.[density]);
    // A space would end the address in a `srcset`.
    return address ? [{ density, address: address.replace(/\s/g, encodeURIComponent) }] : [];
  });
  if (!addresses[0]) return undefined;
  return {
    src: addresses[0].address,
    srcSet: addresses.map(({ density, address }) => `${address} ${density}`).join(", "),
  };
}

function useImageRequirements(orientation?: string): ImageRequirements & { theme: "dark" | "light" } {
  const { platform } = useContext(EnvironmentContext);
  const { lang } = useContext(TranslationsContext);
  return { platform, lang, theme: useThemeType(), orientation };
}

function findByNames<T extends { readonly name?: string | undefined }>(
  items: readonly T[],
  names: readonly string[] = [],
): T[] {
  return items.filter(({ name }) => name !== undefined && names.includes(name));
}
