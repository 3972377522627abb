import { classNames } from "@zorvy/design-system";
import { parsePictureUrl } from "@zorvy/services-menu";
import { type MouseEventHandler, type ReactNode, type Ref, useEffect, useRef, useState } from "react";
import { useForkRef } from "./registry/references.ts";
import "./Image.css";

const EMPTY_IMAGE = "data:image/gif;base64,R0lGODlhAQABAIAAAAUEBAAAACwAAAAAAQABAAACAkQBADs=";

/** How long a picture may load before its placeholder is shown, in milliseconds. */
const STUB_DELAY = 50;

export interface ImageProps {
  src?: string | undefined;
  /** The picture for screens with double density, if there is no `srcSet`. */
  src2x?: string | undefined;
  /** The result of `getImageSources`, which has validated its addresses. */
  srcSet?: string | undefined;
  sizes?: string | undefined;
  /** Shown if the picture can't be loaded. */
  fallbackSrc?: string | undefined;
  className?: string | undefined;
  /** A class for the `<img>` element, even if the picture has a container. */
  imageClassName?: string | undefined;
  /** The placeholder for a slow picture. It puts the picture into a container, which then gets `className`. */
  stub?: ReactNode;
  alt?: string;
  /** The accessible name. Without it, the picture is hidden from screen readers. */
  ariaLabel?: string | undefined;
  onClick?: MouseEventHandler;
  loading?: "lazy" | "eager";
  /** An explicit size, if the style sheet defines none. */
  width?: number | string;
  height?: number | string;
  borderRadius?: number | string;
  innerRef?: Ref<HTMLImageElement>;
}

/** A grey placeholder. */
export const greyPlaceholder = <span className="Image-Stub" />;

/** A picture. The style sheet determines its size, unless it is set explicitly. */
export function Image(props: ImageProps) {
  const { src, src2x, srcSet, fallbackSrc, className, imageClassName, stub, ariaLabel, alt = "" } = props;
  const { sizes, onClick, loading = "lazy", width, height, borderRadius, innerRef } = props;
  const image = useRef<HTMLImageElement>(null);
  const ref = useForkRef(image, innerRef);
  const [isLoaded, setLoaded] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [isSlow, setSlow] = useState(false);
  const [hasAppeared, setAppeared] = useState(false);

  useEffect(() => {
    if (isLoaded) return;
    // Pictures in the browser's cache are shown without a transition.
    if (image.current!.complete && image.current!.naturalWidth) return setLoaded(true);
    const timer = setTimeout(() => image.current!.naturalWidth || setSlow(true), STUB_DELAY);
    return () => clearTimeout(timer);
  }, [isLoaded]);

  const fallback = hasFailed ? parsePictureUrl(fallbackSrc) : undefined;
  const double = parsePictureUrl(src2x);
  const style = { width, height, borderRadius };
  const picture = (
    <img
      ref={ref}
      className={classNames(
        "Image",
        isLoaded && "Image_loaded",
        isSlow && "Image_loading",
        isSlow && isLoaded && "Image_animated",
        !stub && className,
        imageClassName,
      )}
      style={style}
      src={fallback ?? parsePictureUrl(src) ?? EMPTY_IMAGE}
      // Otherwise the browser would continue to use the `srcset` that has failed.
      srcSet={fallback ? undefined : (srcSet ?? (double && `${double} 2x`))}
      sizes={sizes}
      alt={alt}
      aria-hidden={!ariaLabel}
      aria-label={ariaLabel}
      loading={loading}
      referrerPolicy="no-referrer"
      onClick={onClick}
      onLoad={() => setLoaded(true)}
      onError={() => setFailed(true)}
      onAnimationEnd={() => setAppeared(true)}
    />
  );
  if (!stub) return picture;
  return (
    <span className={classNames("Image-Container", className)} style={style}>
      {isSlow && !hasAppeared && stub}
      {picture}
    </span>
  );
}
