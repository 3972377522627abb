import type { AbstractNumberingLevel } from "../numbering/AbstractNumberingLevel.ts";
import type { ParagraphStylingProps } from "../properties/ParagraphStylingProps.ts";
import type { RunStylingProps } from "../properties/RunStylingProps.ts";
import type { TableCellStylingProps } from "../properties/TableCellStylingProps.ts";
import type { TableRowStylingProps } from "../properties/TableRowStylingProps.ts";
import type { TableStylingProps } from "../properties/TableStylingProps.ts";

/** The type of the value at a path such as "ind.start" in a record, or `unknown` if the record has no such path. */
type ValueAt<Record, Path extends string> = Path extends keyof Record
  ? Record[Path]
  : Path extends `${infer Step extends keyof Record & string}.${infer Rest}`
    ? ValueAt<NonNullable<Record[Step]>, Rest>
    : unknown;

/** The result types of `getCharStyle`, `getParagraphStyle` and so on, for a path such as "ind.start". */
export type CharValue<Path extends string> = ValueAt<RunStylingProps, Path> | undefined;
export type ParagraphValue<Path extends string> = ValueAt<ParagraphStylingProps, Path> | undefined;
export type TableValue<Path extends string> = ValueAt<TableStylingProps, Path> | undefined;
export type TableRowValue<Path extends string> = ValueAt<TableRowStylingProps, Path> | undefined;
export type TableCellValue<Path extends string> = ValueAt<TableCellStylingProps, Path> | undefined;
export type LevelValue<Path extends string> = ValueAt<AbstractNumberingLevel, Path> | undefined;
