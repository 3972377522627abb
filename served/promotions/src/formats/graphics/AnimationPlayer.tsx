/*
 * Chooses between a `<video>` element and the Lottie player for an animation, and gives both the
 * same settings. `AnimationPlayer` works out once whether anything may move, so `Video` and
 * `Drawing` needn't know about the user's preference. Both are hidden from screen readers.
 */
import { classNames } from "@zorvy/design-system";
import { useEffect, useRef } from "react";
import type { AnimationSource } from "../../content/pictures.ts";
import { PromoAnimationType } from "../../records/vocabulary.ts";
import { playLottie } from "./playLottie.ts";

/** Plays a muted video or Lottie animation. If the user prefers reduced motion, shows a still frame. */
export function AnimationPlayer(props: AnimationSource & { className?: string | undefined }) {
  const { src, type, autoplay = true, loop = false, className } = props;
  const source = {
    address: src,
    isPlaying: autoplay && !matchMedia("(prefers-reduced-motion: reduce)").matches,
    isLoop: loop,
    className: classNames("promo-animation", className),
  };
  return type === PromoAnimationType.lottie ? <Drawing {...source} /> : <Video {...source} />;
}

interface PlayerProps {
  address: string;
  /**
   * False if the source turns off autoplay or the user prefers reduced motion. A Lottie animation
   * then shows its last frame, and a video stays paused.
   */
  isPlaying: boolean;
  isLoop: boolean;
  className: string;
}

function Video({ address, isPlaying, isLoop, className }: PlayerProps) {
  // Browsers generally allow a video to start by itself only if it is muted. `playsInline` keeps
  // phones from opening it in their own fullscreen player.
  return <video className={className} src={address} autoPlay={isPlaying} loop={isLoop} muted playsInline aria-hidden />;
}

function Drawing({ address, isPlaying, isLoop, className }: PlayerProps) {
  const place = useRef<HTMLDivElement>(null);
  // `playLottie` returns its stop function, which React calls before a restart and on unmounting.
  // The dependencies are plain values, so rendering again with equal settings doesn't restart the
  // animation.
  useEffect(() => playLottie(place.current!, address, { isPlaying, isLoop }), [address, isPlaying, isLoop]);
  return <div ref={place} className={className} aria-hidden />;
}
