import { classNames } from "@zorvy/design-system";
import { pictureAddress } from "@zorvy/services-menu";
import { useEffect, useRef, useState } from "react";
import "./Image.css";

const EMPTY_IMAGE = "data:image/gif;base64,R0lGODlhAQABAIAAAAUEBAAAACwAAAAAAQABAAACAkQBADs=";

/** How long a picture may take before its place shows that it is awaited, in milliseconds. */
const PATIENCE = 50;

export interface ImageProps {
  src?: string | undefined;
  /** As `getSrcsForImage` returns it, which checks its addresses. */
  srcSet?: string | undefined;
  className?: string | undefined;
  /** Puts it in a box, which has the class and is grey as long as a slow picture is awaited. */
  hasStub?: boolean;
}

/** A picture that only adorns: a screen reader learns nothing of it. Its size comes from the style sheet. */
export function Image({ src, srcSet, className, hasStub = false }: ImageProps) {
  const image = useRef<HTMLImageElement>(null);
  const [isLoaded, setLoaded] = useState(false);
  const [isSlow, setSlow] = useState(false);
  const [hasAppeared, setAppeared] = useState(false);

  useEffect(() => {
    if (isLoaded) return;
    // One that the browser still has doesn't flash.
    if (image.current!.complete && image.current!.naturalWidth) return setLoaded(true);
    const timer = setTimeout(() => image.current!.naturalWidth || setSlow(true), PATIENCE);
    return () => clearTimeout(timer);
  }, [isLoaded]);

  const picture = (
    <img
      ref={image}
      className={classNames(
        "Image",
        isLoaded && "Image_loaded",
        isSlow && "Image_loading",
        isSlow && isLoaded && "Image_animated",
        !hasStub && className,
      )}
      src={pictureAddress(src) ?? EMPTY_IMAGE}
      srcSet={srcSet}
      alt=""
      aria-hidden
      loading="lazy"
      referrerPolicy="no-referrer"
      onLoad={() => setLoaded(true)}
      onAnimationEnd={() => setAppeared(true)}
    />
  );
  if (!hasStub) return picture;
  return (
    <span className={classNames("Image-Container", className)}>
      {isSlow && !hasAppeared && <span className="Image-Stub" />}
      {picture}
    </span>
  );
}
