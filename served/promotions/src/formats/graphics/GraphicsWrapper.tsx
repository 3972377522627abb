import { classNames } from "@zorvy/design-system";
import type { AnimationSource, ImageSources } from "../../content/pictures.ts";
import { greyPlaceholder, Image } from "../../kit/Image.tsx";
import { AnimationPlayer } from "./AnimationPlayer.tsx";
import "./graphics.css";

export interface GraphicsWrapperProps {
  /** Determines the size. The picture fills the height, unless the class has other rules for `.Image-Container`. */
  className?: string | undefined;
  animation?: (AnimationSource & { readonly className?: string }) | undefined;
  image?: ImageSources | undefined;
}

/** Shows the picture or animation of a promotion. If there are both, the animation is on top. */
export function GraphicsWrapper({ className, animation, image }: GraphicsWrapperProps) {
  if (!animation && !image) return null;
  return (
    <div className={classNames("promo-graphics", className)}>
      {animation && (
        <AnimationPlayer {...animation} className={classNames(animation.className, image && "promo-animation-over")} />
      )}
      {image && <Image {...image} stub={greyPlaceholder} />}
    </div>
  );
}
