import { classNames } from "@zorvy/design-system";
import type { AnimationSource, ImageSources } from "../../content/pictures.ts";
import { greyStub, Image } from "../../kit/Image.tsx";
import { AnimationPlayer } from "./AnimationPlayer.tsx";
import "./graphics.css";

export interface GraphicsWrapperProps {
  /**
   * Says how large the place is. A picture fills its height, unless the class sets other rules for `.Image-Container`.
   */
  className?: string | undefined;
  animation?: (AnimationSource & { readonly className?: string }) | undefined;
  image?: ImageSources | undefined;
}

/** What a promotion shows beside its texts: a picture, an animation, or an animation over a picture. */
export function GraphicsWrapper({ className, animation, image }: GraphicsWrapperProps) {
  if (!animation && !image) return null;
  return (
    <div className={classNames("promo-graphics", className)}>
      {animation && (
        <AnimationPlayer {...animation} className={classNames(animation.className, image && "promo-animation-over")} />
      )}
      {image && <Image {...image} stub={greyStub} />}
    </div>
  );
}
