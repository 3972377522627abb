import type { Box, DrawingContext } from "@zorvy/graphics";
import type {
  BorderStyle,
  CellBorders,
  FigureNode,
  FontString,
  ModelTreeNode,
  PageKind,
  ParagraphNode,
  SectionNode,
  ShapeNode,
  TableCellNode,
  TableNode,
  TableRowNode,
} from "@zorvy/zizove";

/**
 * A page as plain, immutable data. An unchanged page remains the same object, so that painting can compare by identity.
 */
export interface PageLayout {
  readonly width: number;
  readonly height: number;
  /** The section that determines the size, margins and borders of the page. */
  readonly section: SectionNode;
  /** The page number that fields display. It can differ from the index of the page. */
  readonly number: number;
  readonly isFirstOfSection: boolean;
  /** Which headers and footers of the section the page has. */
  readonly kind: PageKind;
  /** The region of the text: between the margins, or between a header and footer that extend beyond them. */
  readonly body: Box;
  /** The columns of all sections on the page, in text order. */
  readonly columns: readonly ColumnLayout[];
  readonly header: HeaderFooterLayout | undefined;
  readonly footer: HeaderFooterLayout | undefined;
  /** The footnotes, above the footer. */
  readonly notes: NotesLayout | undefined;
  /** The endnotes, after the end of the text. */
  readonly endnotes: NotesLayout | undefined;
  /** Floating pictures and frames, ordered from back to front. */
  readonly floats: readonly FloatLayout[];
}

/** Consecutive paragraphs and tables in a region. */
export interface FlowLayout extends Box {
  readonly blocks: readonly BlockLayout[];
}

export interface HeaderFooterLayout extends FlowLayout {
  readonly node: ModelTreeNode;
}

/**
 * Text in a shape or note, which is laid out independently of the page. Its floats are relative to its own top left
 * corner.
 */
export interface FlowWithFloatsLayout extends FlowLayout {
  readonly floats: readonly FloatLayout[];
}

export interface NotesLayout extends FlowWithFloatsLayout {
  /** The line above the notes, aligned with their left edge. */
  readonly separator: { readonly y: number; readonly width: number } | undefined;
}

export interface ColumnLayout extends FlowLayout {
  readonly section: SectionNode;
  /** Whether there is a line between this column and the next. */
  readonly hasSeparator: boolean;
  /** If the section ends with this column, the `type` of the next section. */
  readonly sectionBreak: string | undefined;
}

export type BlockLayout = ParagraphLayout | TableLayout;

/**
 * The part of a paragraph in one region. Its width is that of the column or cell, and its height starts at the first
 * line.
 */
export interface ParagraphLayout extends Box {
  readonly kind: "paragraph";
  readonly node: ParagraphNode;
  /** The lines without space between them: each starts where the previous one ends. */
  readonly lines: readonly LineLayout[];
  /** The background and the borders. */
  readonly decoration: ParagraphDecoration | undefined;
}

/**
 * The background and borders of a paragraph, relative to the paragraph. The borders are inside the box, along its
 * edges. Sides without a border, or with one that belongs to an adjacent paragraph, are `undefined`.
 */
export interface ParagraphDecoration extends Box {
  readonly fill: string | undefined;
  readonly borders: { readonly [Side in "left" | "top" | "right" | "bottom"]?: BorderStyle };
}

export interface LineLayout {
  /** The start of the content, relative to the paragraph. */
  readonly x: number;
  /** The width of the content without trailing spaces. */
  readonly width: number;
  readonly height: number;
  /** The distance from the top of the line to the baseline. */
  readonly baseline: number;
  /**
   * The extent of the tallest text above and below the baseline. Determines the height of the caret and of selections.
   */
  readonly ascent: number;
  readonly descent: number;
  readonly pieces: readonly LinePiece[];
}

export type LinePiece = TextPiece | TabPiece | PicturePiece | EquationPiece | MarkPiece;

interface Piece {
  /** Relative to the `x` of the line. */
  readonly x: number;
  readonly width: number;
  /** The displayed node, or `undefined` for the label of a list paragraph. */
  readonly node: ModelTreeNode | undefined;
}

/** Text with uniform formatting. */
export interface TextPiece extends Piece {
  readonly kind: "text";
  readonly text: string;
  /** The index of the first character in the node's value, or `undefined` if the text isn't the value of the node. */
  readonly start: number | undefined;
  readonly formatting: FontString;
  /** The distance of the text from the baseline of the line, negative if it is lowered. */
  readonly rise: number;
  /** The additional width of each space in a justified line. Included in `width`. */
  readonly wordSpacing: number;
}

export interface TabPiece extends Piece {
  readonly kind: "tab";
  /** The character that fills the tab: "dot", "hyphen", "underscore", "middleDot" and others. */
  readonly leader: string | undefined;
  readonly formatting: FontString;
}

/** An inline picture, which is on the baseline like a character. */
export interface PicturePiece extends Piece {
  readonly kind: "picture";
  readonly height: number;
  /** The shapes if this is a figure instead of a picture. */
  readonly figure?: FigureLayout;
}

export interface EquationPiece extends Piece {
  readonly kind: "equation";
  readonly equation: EquationLayout;
}

/**
 * An equation in its two-dimensional form. It has its own paint method, because the module for equations is only loaded
 * if needed.
 */
export interface EquationLayout {
  readonly width: number;
  readonly ascent: number;
  readonly descent: number;
  paint(context: DrawingContext, x: number, baseline: number): void;
}

/** A break or paragraph mark, only displayed together with other formatting marks. */
export interface MarkPiece extends Piece {
  readonly kind: "mark";
  readonly formatting: FontString;
}

export interface TableLayout extends Box {
  readonly kind: "table";
  readonly node: TableNode;
  /** The side that stays in place if the width of the table changes. */
  readonly alignment: "start" | "center" | "end";
  /** The positions of the column boundaries, relative to the left edge of the table. */
  readonly edges: readonly number[];
  readonly rows: readonly RowLayout[];
  /** The outer borders if there is space between the cells. Otherwise they belong to the cells. */
  readonly borders: CellBorders | undefined;
}

/** The part of a row in one region. */
export interface RowLayout {
  readonly node: TableRowNode;
  /** Relative to the top of the table. */
  readonly y: number;
  readonly height: number;
  /**
   * The part of the height that consists of borders, margins and spacing. It is added to the height that the row
   * specifies.
   */
  readonly padding: number;
  /** Whether this is the complete row. */
  readonly isWhole: boolean;
  /** Whether this is a header row that is repeated at the top of a continued table. */
  readonly isRepeated: boolean;
  /** The cells that start in this row. Merged cells extend into the rows below. */
  readonly cells: readonly CellLayout[];
}

/** A cell. Its position is relative to the left edge of the table and the top of its row. */
export interface CellLayout extends Box {
  readonly node: TableCellNode;
  readonly fill: string | undefined;
  readonly borders: CellBorders;
  /**
   * The direction of the lines if the text is rotated. The width of `content` then corresponds to the height of the
   * cell, and its origin is the bottom left corner of the cell for "up", and the top right corner for "down".
   */
  readonly direction: "up" | "down" | undefined;
  readonly content: FlowLayout;
}

/** A picture or frame that is positioned independently of the lines. */
export interface FloatLayout extends Box {
  /**
   * The picture or table; for a frame, its first paragraph. The box of a rotated picture is the one before rotation.
   */
  readonly node: ModelTreeNode;
  readonly isBehindText: boolean;
  /** The text of a frame, or the table. */
  readonly content: FlowLayout | undefined;
  /** The shapes if this is a figure instead of a picture. */
  readonly figure?: FigureLayout;
  /** The area that the text of the page avoids. */
  readonly obstacle?: Obstacle | undefined;
}

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The sides of a float that can have text. */
export type WrapSides = "bothSides" | "left" | "right" | "largest" | "none";

/** A rectangle on the page that text flows around. */
export interface Obstacle {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
  readonly sides: WrapSides;
  /**
   * An optional polygon, relative to the corner of the rectangle. Text then keeps the distances `left` and `right` from
   * the polygon instead of the rectangle.
   */
  readonly outline?: { readonly points: readonly Point[]; readonly left: number; readonly right: number };
  /** Whether table rows are moved below it even if there is space next to it. */
  readonly isSolid: boolean;
}

/** A text box, a group of shapes, or a placeholder for a drawing that can't be displayed. */
export interface FigureLayout {
  readonly node: FigureNode;
  readonly width: number;
  readonly height: number;
  /** Ordered from back to front. */
  readonly shapes: readonly ShapeLayout[];
}

/** A shape before rotation. */
export interface ShapeLayout extends Box {
  readonly node: ShapeNode;
  /** The text of the shape. Its position is relative to the centre of the shape, and it is rotated separately. */
  readonly content: FlowWithFloatsLayout | undefined;
}
