import type { Edges } from "@zorvy/graphics";
import type { ShapeGeometry } from "./geometries.ts";
import type { ShapeColor } from "./ShapeColor.ts";

/** The appearance of a shape as plain data. Lengths are in pixels. */
export interface Shape {
  readonly place: ShapePosition;
  /** `undefined` for content that the program can't draw: a chart, a diagram, a shape defined by formulas. */
  readonly geometry?: ShapeGeometry;
  readonly fill?: ShapeColor;
  readonly outline?: ShapeOutline;
  readonly textBox?: TextBoxSettings;
  /** A line of text that is stretched to fill the shape, as in a watermark. */
  readonly lettering?: { readonly text: string; readonly family: string };
}

/** The members that layout requires. The others aren't validated, because shapes can't be edited. */
export const shapeType = {
  place: { x: "number", y: "number", width: "number", height: "number", rotation: "number" },
} as const;

/**
 * The position of a shape in its figure. The shape is mirrored first, and then rotated clockwise around its centre, in
 * degrees.
 */
export interface ShapePosition {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

/**
 * A length as a fraction of the page or an area of it. `relativeFrom` has the same values as in the positions of
 * floating drawings.
 */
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

export interface ShapeOutline {
  readonly color: ShapeColor;
  readonly width: number;
  /** The number of the theme line whose width replaces `width`, starting at 1. */
  readonly themeLine?: number;
  readonly isDashed: boolean;
  readonly hasStartArrow: boolean;
  readonly hasEndArrow: boolean;
}

/** The layout of the paragraphs in a shape. */
export interface TextBoxSettings {
  readonly insets: Required<Edges>;
  /** The vertical alignment of the text: the fraction of the free height that is above it. 0.5 centres it. */
  readonly anchor: number;
  /** The rotation in degrees clockwise: 90 for lines that run downwards, -90 for lines that run upwards. */
  readonly turn: number;
  /** Whether the text keeps its direction if the shape is rotated or mirrored. */
  readonly isUpright: boolean;
  /** Whether the height of the shape adapts to its text. */
  readonly grows: boolean;
  /**
   * Whether lines are wrapped. Otherwise a shape that adapts to its text also becomes as wide as its longest paragraph.
   */
  readonly breaksLines: boolean;
  /** Whether text without a colour is white, regardless of the colour of the shape. */
  readonly isWhite?: boolean;
}

/** The direction of the text of a shape in its figure. */
export interface ShapeTextDirection {
  /** The rotation in degrees clockwise, less than 360. */
  readonly angle: number;
  /** Whether the lines run along the height of the shape. */
  readonly isAcross: boolean;
}

/**
 * Text is rotated with its shape. It is never mirrored: in a vertically mirrored shape, it is rotated by 180 degrees.
 */
export function shapeTextDirectionOf({ place, textBox }: Shape): ShapeTextDirection {
  const { rotation = 0, flipV = false } = place;
  const { turn = 0, isUpright = false } = textBox ?? {};
  const angle = isUpright ? turn : turn + rotation + (flipV ? 180 : 0);
  return { angle: angle % 360, isAcross: Math.round((angle - rotation) / 90) % 2 !== 0 };
}

export const defaultTextBoxInsets: Required<Edges> = { l: 9.6, t: 4.8, r: 9.6, b: 4.8 };
