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
 * A page as it is laid out: plain data that never changes. While a page stays as it was, it stays the same object, so
 * whoever has painted it compares by identity.
 */
export interface PageLayout {
  readonly width: number;
  readonly height: number;
  /** The section whose paper, margins and borders the page has. */
  readonly section: SectionNode;
  /** What page fields count, whatever the place among the pages. */
  readonly number: number;
  readonly isFirstOfSection: boolean;
  /** Which of its section's headers and footers it shows. */
  readonly kind: PageKind;
  /** The room of the text: between the margins, or between a header and a footer that reach beyond them. */
  readonly body: Box;
  /** The columns of each section on the page, in the order of the text. */
  readonly columns: readonly ColumnLayout[];
  readonly header: StoryLayout | undefined;
  readonly footer: StoryLayout | undefined;
  /** The footnotes, above the footer. */
  readonly notes: NotesLayout | undefined;
  /** The endnotes, below the end of the text. */
  readonly endnotes: NotesLayout | undefined;
  /** Floating pictures and frames, with those that others cover first. */
  readonly floats: readonly FloatLayout[];
}

/** Paragraphs and tables one below the other. */
export interface FlowLayout extends Box {
  readonly blocks: readonly BlockLayout[];
}

/** A header or a footer as one page shows it. */
export interface StoryLayout extends FlowLayout {
  readonly node: ModelTreeNode;
}

/** Text that takes no notice of the page around it. What floats in it counts from its own corner. */
export interface InsetLayout extends FlowLayout {
  readonly floats: readonly FloatLayout[];
}

export interface NotesLayout extends InsetLayout {
  /** The line above the notes, which begins at their left edge. */
  readonly separator: { readonly y: number; readonly width: number } | undefined;
}

export interface ColumnLayout extends FlowLayout {
  readonly section: SectionNode;
  /** Whether a line stands between this column and the next. */
  readonly hasSeparator: boolean;
  /** Where the section ends with this column, the `type` of the one that follows. */
  readonly sectionBreak: string | undefined;
}

export type BlockLayout = ParagraphLayout | TableLayout;

/** The part of a paragraph that stands in one place. It is as wide as its column or cell, from its first line on. */
export interface ParagraphLayout extends Box {
  readonly kind: "paragraph";
  readonly node: ParagraphNode;
  /** One below the other: each begins where the one before it ends. */
  readonly lines: readonly LineLayout[];
  /** The background and the borders. */
  readonly decoration: Decoration | undefined;
}

/**
 * What is painted behind a paragraph and around it, seen from the paragraph. The lines lie inside the box, along its
 * edges. Sides that have no line, or share it with a neighbour, are absent.
 */
export interface Decoration extends Box {
  readonly fill: string | undefined;
  readonly borders: { readonly [Side in "left" | "top" | "right" | "bottom"]?: BorderStyle };
}

export interface LineLayout {
  /** Where the content begins, seen from the paragraph. */
  readonly x: number;
  /** The room that the content takes, the spaces at its end left out. */
  readonly width: number;
  readonly height: number;
  /** The baseline, from the top of the line. */
  readonly baseline: number;
  /** How far the tallest text reaches above the baseline and below it: what a caret or a selection covers. */
  readonly ascent: number;
  readonly descent: number;
  readonly pieces: readonly LinePiece[];
}

export type LinePiece = TextPiece | TabPiece | PicturePiece | EquationPiece | MarkPiece;

interface Piece {
  /** From the line's `x`. */
  readonly x: number;
  readonly width: number;
  /** The node that is shown. A list's label has none. */
  readonly node: ModelTreeNode | undefined;
}

/** Text in one formatting. */
export interface TextPiece extends Piece {
  readonly kind: "text";
  readonly text: string;
  /** The place of the first character in the node's value; nothing where the text is not the node's own. */
  readonly start: number | undefined;
  readonly look: FontString;
  /** How far the letters stand above the line's baseline; less than 0 below it. */
  readonly rise: number;
  /** What each space is wider than in the font, in a justified line. `width` includes it. */
  readonly wordSpacing: number;
}

export interface TabPiece extends Piece {
  readonly kind: "tab";
  /** What fills the way: "dot", "hyphen", "underscore", "middleDot"… */
  readonly leader: string | undefined;
  readonly look: FontString;
}

/** A picture that stands in the line like a character, on the baseline. */
export interface PicturePiece extends Piece {
  readonly kind: "picture";
  readonly height: number;
  /** Shapes in place of a picture. */
  readonly figure?: FigureLayout;
}

export interface EquationPiece extends Piece {
  readonly kind: "equation";
  readonly equation: EquationLayout;
}

/**
 * An equation with its parts above and below each other. It paints itself, since only few pages load what that takes.
 */
export interface EquationLayout {
  readonly width: number;
  readonly ascent: number;
  readonly descent: number;
  paint(context: DrawingContext, x: number, baseline: number): void;
}

/** A break or the paragraph's mark, which show only together with other characters that are not printed. */
export interface MarkPiece extends Piece {
  readonly kind: "mark";
  readonly look: FontString;
}

export interface TableLayout extends Box {
  readonly kind: "table";
  readonly node: TableNode;
  /** What of it stays in its place when its width changes. */
  readonly alignment: "start" | "center" | "end";
  /** Where each column of the grid begins, from the left of the table, and where the last one ends. */
  readonly edges: readonly number[];
  readonly rows: readonly RowLayout[];
  /** The table's own outline, where its cells stand apart. Otherwise they have its borders. */
  readonly borders: CellBorders | undefined;
}

/** The part of a row that stands in one place. */
export interface RowLayout {
  readonly node: TableRowNode;
  /** From the top of the table. */
  readonly y: number;
  readonly height: number;
  /** What of its height is borders, margins and spacing, and comes on top of the height that the row asks for. */
  readonly padding: number;
  /** Whether all of the row stands here. */
  readonly isWhole: boolean;
  /** Whether the row only heads the table's continuation, and stands in full on an earlier page. */
  readonly isRepeated: boolean;
  /** The cells that begin in the row. Merged ones reach into the rows below. */
  readonly cells: readonly CellLayout[];
}

/** A cell. Its place counts from the left of the table and from the top of its row. */
export interface CellLayout extends Box {
  readonly node: TableCellNode;
  readonly fill: string | undefined;
  readonly borders: CellBorders;
  /**
   * Where the lines run when the text is turned. Then `content` lies in a box as wide as the cell is high, whose corner
   * is the cell's bottom left one for "up", and its top right one for "down".
   */
  readonly direction: "up" | "down" | undefined;
  readonly content: FlowLayout;
}

/** A picture or frame that the text doesn't carry along in its lines. */
export interface FloatLayout extends Box {
  /** The picture or the table; for a frame its first paragraph. The box is that of a picture before it is turned. */
  readonly node: ModelTreeNode;
  readonly isBehindText: boolean;
  /** The text in a frame, or the table. */
  readonly content: FlowLayout | undefined;
  /** Shapes in place of a picture. */
  readonly figure?: FigureLayout;
  /** Where the page's text doesn't stand because of it. */
  readonly obstacle?: Obstacle | undefined;
}

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** Where text may stand beside a float. */
export type WrapSides = "bothSides" | "left" | "right" | "largest" | "none";

/** A rectangle on the page that text goes around. */
export interface Obstacle {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
  readonly sides: WrapSides;
  /**
   * Text may come closer than the rectangle: to these distances from a polygon, whose corners count from the
   * rectangle's.
   */
  readonly outline?: { readonly points: readonly Point[]; readonly left: number; readonly right: number };
  /** Whether rows of tables go below it even though there is room beside it. */
  readonly isSolid: boolean;
}

/** A text box, a group of shapes, or the room of a drawing that can't be shown. */
export interface FigureLayout {
  readonly node: FigureNode;
  readonly width: number;
  readonly height: number;
  /** With those that others cover first. */
  readonly shapes: readonly ShapeLayout[];
}

/** A shape before it is turned. */
export interface ShapeLayout extends Box {
  readonly node: ShapeNode;
  /** The text in it. Its place counts from the middle of the shape, round which it is turned on its own. */
  readonly content: InsetLayout | undefined;
}
