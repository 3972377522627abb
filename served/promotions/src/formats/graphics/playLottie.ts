import { startTimer } from "@zorvy/utils";
import type { AnimationItem } from "lottie-web";
import { parseLottie } from "./parseLottie.ts";

const PAUSE_MS = 1000;

/** Loads a Lottie animation and its player. Returns a function that stops it. */
export function playLottie(
  container: Element,
  address: string,
  { isPlaying, isLoop }: { isPlaying: boolean; isLoop: boolean },
): () => void {
  const abort = new AbortController();
  let animation: AnimationItem | undefined;
  let cancelRest = () => {};

  /** Pauses the animation while the user types, because it would delay the keystrokes. */
  const rest = () => {
    cancelRest();
    animation?.pause();
    cancelRest = startTimer(() => animation?.play(), PAUSE_MS);
  };

  const start = async () => {
    // The other builds of the player run scripts that are part of an animation.
    const [{ default: player }, response] = await Promise.all([
      import("lottie-web/build/player/lottie_light"),
      fetch(address, { signal: abort.signal, credentials: "omit", referrerPolicy: "no-referrer" }),
    ]);
    const animationData = parseLottie(await response.text(), address);
    if (abort.signal.aborted) return;
    animation = player.loadAnimation({ container, animationData, renderer: "svg", autoplay: isPlaying, loop: isLoop });
    if (isPlaying) addEventListener("keydown", rest, { capture: true, signal: abort.signal });
    else animation.goToAndStop(animation.totalFrames - 1, true);
  };
  start().catch((error) => abort.signal.aborted || console.error("[flyerbox] animation failed:", error));

  return () => {
    abort.abort();
    cancelRest();
    animation?.destroy();
  };
}
