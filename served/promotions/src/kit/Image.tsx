import { classNames } from "@zorvy/design-system";
import { pictureAddress } from "@zorvy/services-menu";
import { type MouseEventHandler, type ReactNode, type Ref, useEffect, useRef, useState } from "react";
import { useForkRef } from "./registry/references.ts";
import "./Image.css";

const EMPTY_IMAGE = "data:image/gif;base64,R0lGODlhAQABAIAAAAUEBAAAACwAAAAAAQABAAACAkQBADs=";

/** How long a picture may take before its place shows that it is awaited, in milliseconds. */
const PATIENCE = 50;

export interface ImageProps {
  src?: string | undefined;
  /** The same for screens of double density, where there is no `srcSet`. */
  src2x?: string | undefined;
  /** As `getSrcsForImage` returns it, which checks its addresses. */
  srcSet?: string | undefined;
  sizes?: string | undefined;
  /** Takes the place of a picture that can't be loaded. */
  fallbackSrc?: string | undefined;
  className?: string | undefined;
  /** A class of the picture itself, also in a box. */
  imageClassName?: string | undefined;
  /**
   * Stands in the place of a slow picture until it has come. It puts the picture in a box, which has the class then.
   */
  stub?: ReactNode;
  alt?: string;
  /** What a screen reader says. Without it the picture only adorns. */
  ariaLabel?: string | undefined;
  onClick?: MouseEventHandler;
  loading?: "lazy" | "eager";
  /** Sizes of its own, where the style sheet has none for it. */
  width?: number | string;
  height?: number | string;
  borderRadius?: number | string;
  innerRef?: Ref<HTMLImageElement>;
}

/** A grey area. */
export const greyStub = <span className="Image-Stub" />;

/** A picture. Its size comes from the style sheet, unless it has one of its own. */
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
    // One that the browser still has doesn't flash.
    if (image.current!.complete && image.current!.naturalWidth) return setLoaded(true);
    const timer = setTimeout(() => image.current!.naturalWidth || setSlow(true), PATIENCE);
    return () => clearTimeout(timer);
  }, [isLoaded]);

  const fallback = hasFailed ? pictureAddress(fallbackSrc) : undefined;
  const double = pictureAddress(src2x);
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
      src={fallback ?? pictureAddress(src) ?? EMPTY_IMAGE}
      // A browser would go on choosing from the pictures that have failed.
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
