import type { Edges } from "@zorvy/graphics";
import type { Geometry } from "./geometries.ts";
import type { ShapeColor } from "./ShapeColor.ts";

/** What a shape looks like, as plain data. Lengths are pixels. */
export interface Shape {
  readonly place: ShapePlace;
  /** Nothing for what the program can't draw: a chart, a diagram, a shape that has to be calculated. */
  readonly geometry?: Geometry;
  readonly fill?: ShapeColor;
  readonly outline?: Outline;
  readonly textBox?: TextBox;
  /** One line of letters that are stretched to fill the shape, as in a watermark. */
  readonly lettering?: { readonly text: string; readonly family: string };
}

/** Nobody edits shapes: this is what laying them out takes for granted. */
export const shapeType = {
  place: { x: "number", y: "number", width: "number", height: "number", rotation: "number" },
} as const;

/** Where a shape stands in its figure. It is mirrored first, then turned clockwise round its middle, in degrees. */
export interface ShapePlace {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

/** A length as a share of the page or of a part of it, which is named as in the positions of floats. */
export interface RelativeLength {
  readonly share: number;
  readonly relativeFrom: string;
}

export interface RelativeSize {
  readonly width?: RelativeLength;
  readonly height?: RelativeLength;
}

const relativeLengthType = { share: "number", relativeFrom: "string" } as const;
export const relativeSizeType = { width: relativeLengthType, height: relativeLengthType } as const;

export interface Outline {
  readonly color: ShapeColor;
  readonly width: number;
  /** The number of the theme's line whose width applies in place of `width`, counted from 1. */
  readonly themeLine?: number;
  readonly isDashed: boolean;
  readonly hasStartArrow: boolean;
  readonly hasEndArrow: boolean;
}

/** How paragraphs stand in a shape. */
export interface TextBox {
  readonly insets: Required<Edges>;
  /** The share of the free height that stands above the text: 0.5 puts it in the middle. */
  readonly anchor: number;
  /** Degrees clockwise: 90 for lines that run downwards, -90 for those that run upwards. */
  readonly turn: number;
  /** Whether the text keeps its direction however the shape is turned or mirrored. */
  readonly isUpright: boolean;
  /** Whether the shape becomes as high as its text needs. */
  readonly grows: boolean;
  /** Otherwise a shape that grows also becomes as wide as its longest paragraph. */
  readonly breaksLines: boolean;
  /** Whether text that leaves its colour open is white, whatever the colour of the shape. */
  readonly isWhite?: boolean;
}

/** Which way the text of a shape runs in its figure. */
export interface TextDirection {
  /** Degrees clockwise, less than a full turn. */
  readonly angle: number;
  /** Whether its lines run along the shape's height. */
  readonly isAcross: boolean;
}

/** Text turns with its shape. It is never mirrored: it stands on its head in a shape that is upside down. */
export function textDirectionIn({ place, textBox }: Shape): TextDirection {
  const { rotation = 0, flipV = false } = place;
  const { turn = 0, isUpright = false } = textBox ?? {};
  const angle = isUpright ? turn : turn + rotation + (flipV ? 180 : 0);
  return { angle: angle % 360, isAcross: Math.round((angle - rotation) / 90) % 2 !== 0 };
}

export const defaultInsets: Required<Edges> = { l: 9.6, t: 4.8, r: 9.6, b: 4.8 };
