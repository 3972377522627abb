import { hexToRgb } from "@zorvy/utils";
import type { ReactNode } from "react";
import "./colors.css";

export interface ColorSwatchProps {
  /** "#RRGGBB", or `undefined` for a crossed-out square. */
  color: string | undefined;
  /**
   * Whether to darken a light colour, so that it is visible on a white background. Only for colours that mark something
   * else.
   */
  correctsBrightness?: boolean;
  /** Drawn on the square, in black or white. */
  children?: ReactNode;
}

/** A small square that shows a colour. */
export function ColorSwatch({ color, correctsBrightness, children }: ColorSwatchProps) {
  const isLight = !color || isLightColor(color);
  const background = color && correctsBrightness && isLight ? `color-mix(in srgb, ${color} 85%, black)` : color;
  return (
    <span className="tessel-swatch" style={{ background }} data-light={isLight} data-empty={!color}>
      {children}
    </span>
  );
}

/** Whether black text is more readable on a colour than white text. */
export function isLightColor(color: string): boolean {
  const [red, green, blue] = hexToRgb(color.slice(0, 7));
  return 0.299 * red + 0.587 * green + 0.114 * blue > 150;
}
