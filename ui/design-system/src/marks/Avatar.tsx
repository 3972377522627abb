import { isLightColor } from "../colors/ColorSwatch.tsx";
import { Icon } from "../icons/Icon.tsx";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import "./marks.css";

export interface AvatarProps {
  name: string;
  /** The URL of a picture. */
  src?: string;
  /** Letters on a background "#RRGGBB", for users without a picture. With `onClick`, the avatar is a button. */
  monogram?: { color: string; letters: string; onClick?(): void };
  /** Whether the size is 24 px instead of 32. */
  isCompact?: boolean;
}

/** A round picture or monogram of a person. */
export function Avatar({ name, src, monogram, isCompact = false }: AvatarProps) {
  const Element = monogram?.onClick ? "button" : "span";
  return (
    <Element
      {...(monogram?.onClick ? { type: "button", onClick: monogram.onClick } : { role: "img" })}
      {...tooltipAttributes({ content: name })}
      className="tessel-avatar"
      style={{ background: monogram?.color }}
      aria-label={name}
      data-compact={isCompact}
      data-light={!monogram || isLightColor(monogram.color)}
    >
      {src ? <img src={src} alt="" /> : (monogram?.letters ?? <Icon name="user" />)}
    </Element>
  );
}
