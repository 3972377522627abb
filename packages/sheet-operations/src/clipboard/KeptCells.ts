import { extractFormulaPaths, LOST_REFERENCE, mapFormulaReferences, replaceReferenceRange } from "@zorvy/formulas";
import { formulaTextAt, type InstructionCommand } from "@zorvy/instructions";
import { type CellPath, containsRange, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import type { Result } from "@zorvy/utils";
import {
  CellKind,
  type CellNode,
  CellStore,
  cloneFrom,
  type SpreadsheetModel,
  type WorksheetNode,
} from "@zorvy/workbook";
import { ensureDynamicArrayMetadata, isDynamicArrayMark } from "../areas/dynamicArrayMetadata.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import { commentIndexOf } from "../comments/commentIndexOf.ts";
import { findOrAddPerson } from "../comments/persons.ts";
import { InstructionContext } from "../context/InstructionContext.ts";
import type { Refusal } from "../context/refuse.ts";
import { ruleFields, setAtPath } from "../following/adjustRule.ts";
import { findMatchingPaths } from "../following/EditedField.ts";
import { findOrAdd } from "../styles/findOrAdd.ts";
import { importStyle } from "../styles/importStyle.ts";
import { CopiedReferences } from "./CopiedReferences.ts";
import { type FormulaAdjuster, toValueCell } from "./copiedCells.ts";
import { canResolveReference } from "./copiedFormula.ts";

/**
 * Copied cells from an earlier state of the workbook, with everything that belonged to them. They can still be pasted
 * after they were deleted or changed.
 */
export class KeptCells {
  readonly #references = new CopiedReferences();

  /** If the cells were cut, their formulas continue to refer to the same cells. */
  constructor(
    private readonly former: SpreadsheetModel,
    private readonly paths: readonly RangePath[],
    private readonly cutFrom?: "here" | "elsewhere",
  ) {}

  /** To be called with each command that is applied to the workbook after that state. */
  note(model: SpreadsheetModel, command: InstructionCommand): void {
    this.#references.note(model, command);
  }

  /** Pastes the cells. `operate` finds them on a temporary sheet after all others. */
  paste(
    context: InstructionContext,
    operate: (
      context: InstructionContext,
      paths: readonly RangePath[],
      adjustFormula?: FormulaAdjuster,
    ) => Result<RangePath, Refusal>,
  ): Result<RangePath, Refusal> {
    const kept = this.#sheetFor(context);
    const { model } = context;
    const sheet = model.worksheet.length;
    const withKept = new InstructionContext({ ...model, worksheet: [...model.worksheet, kept] }, context.host);
    const pasted = operate(
      withKept,
      this.paths.map(([, ...range]) => [sheet, ...range]),
      this.cutFrom ? (text, from, to) => this.#movedText(text, from, to, model) : undefined,
    );
    if (pasted.ok) context.add(...(withKept.finish()?.cmd.bundle ?? []));
    return pasted;
  }

  /** Builds the temporary sheet, converted to the strings, formats and persons of the current workbook. */
  #sheetFor(context: InstructionContext): WorksheetNode {
    const { cols, tableParts } = this.#sheet;
    const tables = tablesAndPivotTablesOf(this.former, this.#index).filter(({ path }) => this.#holds(rangeOf(path)));
    const tablePart = tableParts.tablePart.map((part) =>
      // If a table isn't copied, only its filter matters, which hides rows.
      tables.some(({ table }) => table === part.table) ? part : { table: { autoFilter: part.table?.autoFilter } },
    );
    const col = cols.col.map((column) => ({
      ...column,
      style: column.style && importStyle(context, this.former, column.style),
    }));
    const sheet = {
      ...this.#sheet,
      ...this.#rules(context),
      threadedComments: this.#comments(context),
      tableParts: { ...tableParts, tablePart },
      cols: { ...cols, col },
    };
    return { ...sheet, sheetData: this.#cells(context, sheet) };
  }

  get #index(): number {
    return this.paths[0]![0];
  }

  get #sheet(): WorksheetNode {
    return this.former.worksheet[this.#index]!;
  }

  #holds(range: Range): boolean {
    return this.paths.some((path) => containsRange(rangeOf(path), range));
  }

  #cells(context: InstructionContext, sheet: WorksheetNode): CellStore {
    const { sheetData } = this.#sheet;
    const cells = CellStore.fork(sheetData);
    const model = { ...context.model, worksheet: [...context.model.worksheet, sheet] };
    const styles = new Map<number | undefined, number | undefined>([[undefined, undefined]]);
    const styleNow = (style: number | undefined) => {
      if (!styles.has(style)) styles.set(style, importStyle(context, this.former, style!));
      return styles.get(style);
    };
    const contentNow = (row: number, col: number): CellNode => {
      const cell = sheetData.cell(row, col)!;
      if (cell.f && cell.f.validation_ !== false && cell.f.t !== "dataTable") {
        const text = this.#formulaNow(formulaTextAt(sheetData, row, col) ?? "", model);
        if (text === undefined) return toValueCell(context, sheetData, row, col) ?? {};
        const { t, si, ...own } = cell.f;
        const cm = isDynamicArrayMark(this.former, cell.cm) ? ensureDynamicArrayMetadata(context) : undefined;
        return { ...cell, cm, f: { ...own, ...(t !== "shared" && { t }), v_: text } };
      }
      if (sheetData.kindAt(row, col) !== CellKind.SharedString) return cell;
      const index = sheetData.numberAt(row, col);
      return { ...cell, v: { v_: `${findOrAdd(context, "si", this.former.sst.si.at(index)!, index)}` } };
    };
    for (const path of this.paths) {
      const [top, , bottom] = limitRangeToGrid(rangeOf(path));
      // A merged range can begin in filtered-out rows above.
      const merges = mergeIndexOf(sheet).search(rangeOf(path));
      for (const range of [rangeOf(path), ...merges.map((merge) => merge.range)]) {
        const renew = (row: number, col: number) =>
          cells.setCell(row, col, { ...contentNow(row, col), s: styleNow(sheetData.styleAt(row, col)) });
        sheetData.walk(range, renew, { byColumns: true });
      }
      sheetData.walkRows(top, bottom, (row, properties) =>
        cells.setRowProperties(row, {
          ...properties,
          s: styleNow(properties.s),
          // Cut rows include the filtered-out ones, unless they stay in another workbook.
          ...(this.cutFrom === "here" && { hidden: undefined }),
        }),
      );
    }
    return cells;
  }

  /** Returns `undefined` if the formula would read deleted cells, so that its value is pasted instead of an error. */
  #formulaNow(formula: string, model: SpreadsheetModel): string | undefined {
    const now = this.cutFrom
      ? this.#movedText(formula, [0, 0], [model.worksheet.length - 1, 0, 0], model)
      : this.#references.follow(formula, this.#index);
    const isThere = extractFormulaPaths(now).every(
      (reference) =>
        reference.workbook !== undefined || canResolveReference(model, model.worksheet.length - 1, reference),
    );
    if (!isThere || now.includes(LOST_REFERENCE)) return undefined;
    return this.cutFrom ? formula : now;
  }

  /**
   * Returns the text of a moved formula. References to cells that were moved with it follow them, and all others refer
   * to the current position of their cells.
   */
  #movedText(
    formula: string,
    from: readonly [row: number, col: number],
    [sheet, ...to]: CellPath,
    model: SpreadsheetModel,
  ): string {
    return mapFormulaReferences(formula, (old) => {
      if (old.kind !== "range" || old.reference !== undefined || !this.#holds(old.path))
        return this.#references.followCells(old, this.#index, model, sheet);
      const path = old.path.map((line, at) => (line < 0 ? line : line + to[at % 2]! - from[at % 2]!));
      return replaceReferenceRange(old, path as unknown as Range);
    });
  }

  #rules(context: InstructionContext): Pick<WorksheetNode, "conditionalFormatting" | "dataValidations" | "extLst"> {
    const { conditionalFormatting, dataValidations, extLst } = this.#sheet;
    const rules = cloneFrom({ conditionalFormatting, dataValidations, extLst });
    const renew = <Value>(pattern: string, next: (value: Value) => Value) => {
      for (const path of findMatchingPaths(rules, pattern))
        setAtPath(rules, path, next(path.reduce<any>((holder, step) => holder[step], rules)));
    };
    for (const { pattern, formulas } of Object.values(ruleFields))
      for (const formula of formulas)
        renew<string>(`${pattern}.${formula}`, (text) => this.#references.follow(text, this.#index));
    renew<number>(`${ruleFields.format.pattern}.ruleList.*.dxfId`, (index) => {
      const format = this.former.styleSheet.dxfs.dxf[index];
      return format ? findOrAdd(context, "dxf", format, index) : index;
    });
    return rules;
  }

  /** Adds missing authors, because deleting the last comment of a person also deletes the person. */
  #comments(context: InstructionContext): WorksheetNode["threadedComments"] {
    const { threadedComments } = this.#sheet;
    const threads = this.paths.flatMap((path) => commentIndexOf(this.#sheet).search(rangeOf(path)));
    const copied = new Set(threads.flatMap(({ root, replies }) => [root, ...replies]));
    const threadedComment = threadedComments.threadedComment.map((comment) => {
      const person = this.former.persons.person.find(({ id }) => id === comment.personId);
      if (!person?.displayName || !copied.has(comment)) return comment;
      return { ...comment, personId: findOrAddPerson(context, person.displayName, person.userId) };
    });
    return { ...threadedComments, threadedComment };
  }
}
