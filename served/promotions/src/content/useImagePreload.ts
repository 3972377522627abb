import { startTimer } from "@zorvy/utils";
import { useEffect, useState } from "react";
import type { ImageSources } from "./pictures.ts";

const MAX_LOADING_MS = 5000;

/** Returns whether a background has been loaded, has failed or takes too long, so that the promotion can be shown. */
export function useImagePreload(sources: ImageSources | undefined): boolean {
  const { src, srcSet } = sources ?? {};
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    if (!src) return;
    const image = new Image();
    const settle = () => setSettled(src);
    image.referrerPolicy = "no-referrer";
    image.onload = settle;
    image.onerror = settle;
    if (srcSet) image.srcset = srcSet;
    image.src = src;
    const cancel = startTimer(settle, MAX_LOADING_MS);
    return () => {
      cancel();
      image.onload = null;
      image.onerror = null;
    };
  }, [src, srcSet]);
  return !src || settled === src;
}
