import { hexToRgb } from "@zorvy/utils";
import type { ReactNode } from "react";
import "./colors.css";

export interface ColorSwatchProps {
  /** "#RRGGBB". Without one it is struck through. */
  color: string | undefined;
  /** Darkens a light colour enough to be seen on white, where it stands for something rather than for itself. */
  correctsBrightness?: boolean;
  /** Drawn on it, in black or white. */
  children?: ReactNode;
}

/** A small square of a colour. */
export function ColorSwatch({ color, correctsBrightness, children }: ColorSwatchProps) {
  const isLight = !color || isLightColor(color);
  const background = color && correctsBrightness && isLight ? `color-mix(in srgb, ${color} 85%, black)` : color;
  return (
    <span className="tessel-swatch" style={{ background }} data-light={isLight} data-empty={!color}>
      {children}
    </span>
  );
}

/** Whether black reads better on a colour than white. */
export function isLightColor(color: string): boolean {
  const [red, green, blue] = hexToRgb(color.slice(0, 7));
  return 0.299 * red + 0.587 * green + 0.114 * blue > 150;
}
