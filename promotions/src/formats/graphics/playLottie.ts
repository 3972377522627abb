import type { AnimationItem } from "lottie-web";
import { parseLottie } from "./parseLottie.ts";

/** Loads a drawn animation and the player for it. The function that it answers ends it. */
export function playLottie(
  container: Element,
  address: string,
  { isPlaying, isLoop }: { isPlaying: boolean; isLoop: boolean },
): () => void {
  const abort = new AbortController();
  let animation: AnimationItem | undefined;

  const start = async () => {
    // Its other players run scripts that an animation brings with it.
    const [{ default: player }, response] = await Promise.all([
      import("lottie-web/build/player/lottie_light"),
      fetch(address, { signal: abort.signal, credentials: "omit", referrerPolicy: "no-referrer" }),
    ]);
    const animationData = parseLottie(await response.text(), address);
    if (abort.signal.aborted) return;
    animation = player.loadAnimation({ container, animationData, renderer: "svg", autoplay: isPlaying, loop: isLoop });
    if (!isPlaying) animation.goToAndStop(animation.totalFrames - 1, true);
  };
  start().catch((error) => abort.signal.aborted || console.error("[flyerbox] animation failed:", error));

  return () => {
    abort.abort();
    animation?.destroy();
  };
}
