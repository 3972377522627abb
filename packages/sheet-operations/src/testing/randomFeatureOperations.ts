/*
 * Draws random arguments for operations on objects that a sheet holds besides its cell values.
 * Operations that create something need only the dice, while those that change something first
 * look in the current model for an existing comment, rule, name or chart and do nothing if the
 * drawn sheet or the workbook has none. The wrappers onChart, onComment, onRules and onName do
 * that search and hand the found object to the operation. They are called while the tables below
 * are being built, which works because function declarations are hoisted; as constants at the end
 * of the module they would throw on load.
 */
import { absoluteReferenceText } from "@zorvy/formulas";
import { fromA1Text, type RangePath, rangeOf, toSqref, WHOLE_SHEET } from "@zorvy/ranges";
import { type ChartType, createChart } from "../charts/createChart.ts";
import {
  setChartBackground,
  setChartBorder,
  setChartLegend,
  setChartTitle,
  setPointColor,
  setSeriesColor,
} from "../charts/editChartStyle.ts";
import { setCategories } from "../charts/editSeries.ts";
import { getChartInfo } from "../charts/getChartInfo.ts";
import { setChartType } from "../charts/setChartType.ts";
import { threadsOf } from "../comments/commentIndexOf.ts";
import { moveComments, pasteComment, readComments, removeCommentsInPath } from "../comments/commentsInRange.ts";
import { setNote } from "../comments/setNote.ts";
import {
  addCommentFromAuthor,
  convertNoteToThread,
  deleteThreadedComment,
  detachThread,
  replyToThread,
  updateThreadedComment,
} from "../comments/threadedComments.ts";
import {
  addConditionalFormatting,
  changeConditionalFormats,
  moveConditionalFormattingRule,
  type RuleRecord,
} from "../conditionalFormats/conditionalFormats.ts";
import { type RuleLocation, rulesOf } from "../conditionalFormats/ruleIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { copyDrawing } from "../drawings/copyDrawing.ts";
import { type DrawingRect, insertPicture, type PictureAsset, removeDrawing } from "../drawings/drawings.ts";
import { applyFilterColumn, clearAutoFilter, createAutoFilter, type FilterLocation } from "../filters/autoFilter.ts";
import { DateFilterOperator, NumberFilterOperator, TextFilterOperator } from "../filters/conditions.ts";
import type { FilterColumnModel } from "../filters/FilterColumnModel.ts";
import { removeHyperlinksInPath, setHyperlink } from "../links/hyperlinks.ts";
import {
  addDefinedName,
  type NameKey,
  removeDefinedName,
  renameDefinedName,
  updateDefinedName,
} from "../names/definedNames.ts";
import type { SortOrder } from "../sorting/orderRows.ts";
import { sortRows } from "../sorting/sortRows.ts";
import {
  createDataValidation,
  dataValidationFieldsFromForm,
  removeDataValidations,
  updateDataValidation,
} from "../validations/dataValidations.ts";
import { validationId, validationsOf } from "../validations/validationIndexOf.ts";
import type { RandomOperation } from "./randomOperations.ts";
import type { SheetDice } from "./SheetDice.ts";

/**
 * Has characters that XML must escape, and outer spaces and a line break that are lost if white
 * space is trimmed or collapsed.
 */
const TEXTS = ["Проверить", "a < b & c", " two\nlines "];
/**
 * The first two differ only in case, and Q1 also reads as the address of a cell. With so few
 * names, adding and renaming soon meet a name that is already taken.
 */
const NAMES = ["Ставка", "ставка", "Total_2026", "tax.rate", "Q1"];
/**
 * Two rules carry a format in dxf, while the colour scale has its colours inside, one for each of
 * its two value objects. In $B2>C3 only column B is fixed; the rest of the formula is relative.
 */
const RULES: readonly RuleRecord[] = [
  { type: "cellIs", operator: "greaterThan", formulaList: [{ v_: "10" }], dxf: { font: { b: true } } },
  {
    type: "expression",
    formulaList: [{ v_: "$B2>C3" }],
    dxf: { fill: { patternFill: { bgColor: { rgb: "FFFFC7CE" } } } },
  },
  {
    type: "colorScale",
    colorScale: {
      conditionalFormattingValueObject: [{ type: "min" }, { type: "max" }],
      color: [{ theme: 0 }, { theme: 4 }],
    },
  },
];
/**
 * No entry may have a `column`: filterColumn spreads the entry after the column it has drawn, so
 * it would replace that one. One entry joins two kinds of filter, and NotBetween gets its larger
 * bound first.
 */
const CONDITIONS: readonly Partial<FilterColumnModel>[] = [
  {},
  { matchFilter: { textValues: new Set(["", "1"]) } },
  {
    matchFilter: { textValues: new Set(["1", "2"]) },
    numberFilter: { operator: NumberFilterOperator.NotEqual, value1: 2 },
  },
  { numberFilter: { operator: NumberFilterOperator.NotBetween, value1: 10, value2: 5 } },
  { dateFilter: { operator: DateFilterOperator.LessThan, value1: 45_000 } },
  { textFilter: { operator: TextFilterOperator.NotContains, value: "а" } },
  { dynamicNumberFilter: { type: "aboveAverage" } },
  { dynamicDateFilter: { type: "thisYear", val: 46_023, maxVal: 46_388 } },
  { topBottomFilter: { top: true, percent: true, val: 50 } },
  { colorFilter: { isCell: true } },
];
const CHART_TYPES: readonly ChartType[] = [
  "col",
  "bar-pst",
  "line",
  "line-markers-stk",
  "area",
  "pie",
  "doughnut",
  "scatter",
  "radar",
  "col-line",
];

/** A picture of one pixel. */
export const ONE_PIXEL_PICTURE: PictureAsset = {
  content: {
    t_: "embedded",
    contents: "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  },
  contentType: "image/png",
  contentExtension: "png",
};

/**
 * Must stay above randomFeatureOperations, which spreads this table while the module loads.
 */
export const randomCommentOperations: Readonly<Record<string, RandomOperation>> = {
  addComment: (context, dice) => addCommentFromAuthor(context, dice.cell(context.model), dice.pick(TEXTS)),
  replyToThread: onComment((context, sheet, id, dice) => replyToThread(context, sheet, id, dice.pick(TEXTS))),
  updateComment: onComment((context, sheet, id, dice) =>
    updateThreadedComment(context, sheet, id, dice.oneIn(2) ? { text: dice.pick(TEXTS) } : { done: dice.oneIn(2) }),
  ),
  detachThread: onComment(detachThread),
  deleteComment: onComment(deleteThreadedComment),
  // Only notes can also get an empty text here; new comments and replies draw from TEXTS alone.
  setNote: (context, dice) => setNote(context, dice.cell(context.model), dice.pick([...TEXTS, ""])),
  convertNote(context, dice) {
    const comment = anyCellComment(context, dice);
    return comment && convertNoteToThread(context, comment.cell);
  },
  // The target cell is drawn without a sheet, so the comment may be pasted on another sheet than
  // its own.
  pasteComment(context, dice) {
    const comment = anyCellComment(context, dice);
    return comment && pasteComment(context, comment, dice.cell(context.model));
  },
  moveComments(context, dice) {
    const srcPath = dice.block(context.model);
    const [top, left, bottom, right] = rangeOf(srcPath);
    const [sheet, row, col] = dice.cell(context.model);
    // The target has the size of the source: rows 2 to 5 moved to row 10 give rows 10 to 13. This
    // needs real bounds, since a top and bottom of -1 would give a single row, hence `block`
    // above.
    const dstPath: RangePath = [sheet, row, col, row + bottom - top, col + right - left];
    moveComments(context, { srcPath, dstPath });
  },
  removeComments: (context, dice) =>
    removeCommentsInPath(context, dice.range(context.model), { detach: dice.oneIn(2) }),
};

/** Operations on comments, links, validations, rules, names, filters, charts and pictures. */
export const randomFeatureOperations: Readonly<Record<string, RandomOperation>> = {
  ...randomCommentOperations,

  setHyperlink(context, dice) {
    // The link leads either to an address with an ampersand and a non-Latin letter, or to a place
    // in this workbook. The text drawn below may be undefined, so that case is run too.
    const link = dice.oneIn(2)
      ? { target: "https://example.com/?a=1&b=я", tooltip: "Сайт" }
      : { location: anyReference(context, dice) };
    return setHyperlink(context, dice.block(context.model), link, dice.pick([undefined, ...TEXTS]));
  },
  removeHyperlinks: (context, dice) => removeHyperlinksInPath(context, dice.range(context.model)),

  createValidation(context, dice) {
    const path = dice.range(context.model);
    // The items are either written out, one with a quotation mark inside, or taken from a block
    // that may lie on another sheet. `as const` keeps each `type` a literal, so the two forms stay
    // distinct types after the spread.
    const source = dice.oneIn(2)
      ? ({ type: "list", value: ["да", 'н"ет'] } as const)
      : ({ type: "list-range", value: dice.block(context.model) } as const);
    const form = {
      id: "",
      sheetIndex: path[0],
      ranges: [rangeOf(path)],
      colors: new Map([["да", "#2E7D32"]]),
      ...source,
    };
    return createDataValidation(context, dataValidationFieldsFromForm(context.model, form).fields);
  },
  updateValidation(context, dice) {
    const path = dice.range(context.model);
    // The drawn path serves twice: its sheet decides which validations can be picked, and its
    // rectangle may become the new range of the picked one.
    const validations = validationsOf(context.worksheet(path[0]));
    if (!validations.length) return undefined;
    const changes = dice.oneIn(2)
      ? { seqRef: toSqref([rangeOf(path)]) }
      : { type: "whole", value: "1", addonValue: "B2" };
    return updateDataValidation(context, {
      id: validationId(path[0], dice.pick(validations).node.sqref),
      sheetIndex: path[0],
      ...changes,
    });
  },
  removeValidations(context, dice) {
    const path = dice.range(context.model);
    removeDataValidations(context, path[0], [rangeOf(path)]);
  },

  addRule(context, dice) {
    const path = dice.range(context.model);
    addConditionalFormatting(
      context,
      path[0],
      { ranges: [rangeOf(path)], rule: dice.pick(RULES) },
      { addToEnd: dice.oneIn(2) },
    );
  },
  changeRules: onRules((context, sheet, [first, second], dice) => {
    // The new range is drawn on the sheet of the rules, because the change applies to that sheet
    // alone.
    const change = dice.oneIn(2) ? { rule: dice.pick(RULES) } : { ranges: [rangeOf(dice.range(context.model, sheet))] };
    // Both locations are drawn independently, so one call may update and remove the same rule.
    changeConditionalFormats(context, sheet, {
      update: [{ location: first, ...change }],
      remove: dice.oneIn(2) ? [second] : [],
    });
  }),
  moveRule: onRules((context, sheet, [from, to]) => moveConditionalFormattingRule(context, sheet, from, to)),

  addName(context, dice) {
    // Without a sheet index the name belongs to the whole workbook. The reference is drawn
    // separately, so a name of one sheet may point to another.
    const sheetIndex = dice.oneIn(2) ? dice.sheet(context.model) : undefined;
    return addDefinedName(context, { name: dice.pick(NAMES), sheetIndex, ref: anyReference(context, dice) });
  },
  updateName: onName((context, key, dice) =>
    updateDefinedName(
      context,
      key,
      dice.oneIn(2) ? { ref: anyReference(context, dice) } : { sheetIndex: dice.sheet(context.model) },
    ),
  ),
  renameName: onName((context, key, dice) => renameDefinedName(context, key, dice.pick(NAMES))),
  removeName: onName(removeDefinedName),

  createFilter(context, dice) {
    const path = dice.range(context.model);
    // The optional cell is drawn on the sheet of the path, never on another one.
    return createAutoFilter(context, path, dice.oneIn(2) ? dice.cell(context.model, path[0]) : undefined);
  },
  filterColumn: (context, dice) =>
    applyFilterColumn(context, anyFilter(context, dice), { column: dice.below(3), ...dice.pick(CONDITIONS) }),
  clearFilter: (context, dice) => clearAutoFilter(context, anyFilter(context, dice)),

  sort(context, dice) {
    const order = dice.pick<SortOrder>([{ descending: false }, { descending: true }, { color: "cellColor" }]);
    const sheet = dice.sheet(context.model);
    // Without a filter, the empty fallbacks leave `top` undefined and the sort below takes a
    // random range instead.
    const [top, left, bottom, right] = fromA1Text(context.worksheet(sheet).autoFilter.ref ?? "") ?? [];
    // Sorts the rows under the header of the filter: a filter over rows 0 to 9 gives an area of
    // rows 1 to 9. If it has only its header row, top + 1 would lie below the bottom, so `top <
    // bottom` excludes that.
    if (top !== undefined && top < bottom! && dice.oneIn(2))
      return sortRows(context, {
        area: [sheet, top + 1, left!, bottom!, right!],
        column: left!,
        order,
        place: { sheet },
      });
    const area = dice.range(context.model);
    // Whole rows have -1 as their left column, and then the sort uses column 0.
    return sortRows(context, { area, column: Math.max(area[2], 0), order });
  },

  createChart(context, dice) {
    // Each range may come from a different sheet, and the active sheet is drawn separately, so a
    // chart may stand apart from its data.
    const paths = Array.from({ length: dice.oneIn(3) ? 2 : 1 }, () => dice.range(context.model));
    const chartName = dice.pick([undefined, ...TEXTS]);
    return createChart(context, {
      paths,
      activeSheetIndex: dice.sheet(context.model),
      rect: anyRect(dice),
      type: dice.pick(CHART_TYPES),
      chartName,
    });
  },
  setChartType: onChart((context, sheet, anchor, dice) => setChartType(context, sheet, anchor, dice.pick(CHART_TYPES))),
  setChartTitle: onChart((context, sheet, anchor, dice) =>
    setChartTitle(context, sheet, anchor, dice.pick(["", ...TEXTS])),
  ),
  setChartLegend: onChart((context, sheet, anchor, dice) =>
    setChartLegend(context, sheet, anchor, { display: dice.oneIn(2) }),
  ),
  colorChart: onChart((context, sheet, anchor, dice) => {
    const color = dice.pick(["2E7D32", "FFFFFF"]);
    // Drawn without looking at the chart, so the index may be higher than its last series.
    const index = dice.below(3);
    setChartBackground(context, sheet, anchor, color);
    setChartBorder(context, sheet, anchor, color);
    setSeriesColor(context, sheet, anchor, { index, color });
    // The point gets the colour of its series or undefined, so a call without a colour is run as
    // well.
    setPointColor(context, sheet, anchor, { index, point: dice.below(4), color: dice.pick([color, undefined]) });
  }),
  setCategories: onChart((context, sheet, anchor, dice) =>
    setCategories(context, sheet, anchor, dice.oneIn(3) ? undefined : dice.block(context.model)),
  ),
  insertPicture: (context, dice) => insertPicture(context, dice.sheet(context.model), ONE_PIXEL_PICTURE, anyRect(dice)),
  copyDrawing(context, dice) {
    const { wsDr } = context.worksheet(dice.sheet(context.model)).drawing;
    // On a sheet without drawings this is undefined, which the next check handles.
    const anchor = wsDr.anchors[dice.below(wsDr.anchors.length)];
    // Only pictures and charts can be copied.
    if (!anchor || (!anchor.pic && !anchor.graphicFrame?.graphic?.graphicData?.chartSpace)) return;
    const marker = { col: dice.below(5), colOff: 0, row: dice.below(9), rowOff: 0 };
    // The copy spans two columns and two rows from its marker: column 3 and row 4 end at column 5
    // and row 6.
    const cells = { from: marker, to: { ...marker, col: marker.col + 2, row: marker.row + 2 } };
    const placement = { from: marker, cells, offset: { x: 0, y: 0 }, width: 40, height: 30, angle: 0 };
    // `wsDr` stays that of the source sheet, while the target sheet is drawn anew and may be
    // another one.
    copyDrawing(context, { wsDr, anchor }, dice.sheet(context.model), placement);
  },
  removeDrawing(context, dice) {
    const sheet = dice.sheet(context.model);
    const { length } = context.worksheet(sheet).drawing.wsDr.anchors;
    if (length) removeDrawing(context, sheet, dice.below(length));
  },
};

function onChart(
  operate: (context: InstructionContext, sheet: number, anchorIndex: number, dice: SheetDice) => unknown,
): RandomOperation {
  return (context, dice) => {
    const sheet = dice.sheet(context.model);
    // Collects indexes and not the anchors themselves, because the operations address a drawing by
    // its place in the full list. With a picture at 0 and charts at 1 and 2, one of 1 and 2 is
    // picked.
    const anchors = [...context.worksheet(sheet).drawing.wsDr.anchors.keys()];
    const charts = anchors.filter((anchor) => getChartInfo(context.model, sheet, anchor));
    // Without charts this returns 0, which is no error, and the operation isn't called.
    return charts.length && operate(context, sheet, dice.pick(charts), dice);
  };
}

function onComment(
  operate: (context: InstructionContext, sheet: number, id: string, dice: SheetDice) => unknown,
): RandomOperation {
  return (context, dice) => {
    const sheet = dice.sheet(context.model);
    // Replies are listed along with the roots of their threads, so an operation may also get the
    // id of a reply.
    const comments = threadsOf(context.worksheet(sheet)).flatMap(({ root, replies }) => [root, ...replies]);
    return comments.length && operate(context, sheet, dice.pick(comments).id!, dice);
  };
}

function anyCellComment(context: InstructionContext, dice: SheetDice) {
  // Reads the comments of one sheet only, so the result may be undefined although other sheets
  // have some.
  const comments = readComments(context, [dice.sheet(context.model), ...WHOLE_SHEET]);
  return comments.length ? dice.pick(comments) : undefined;
}

function onRules(
  operate: (
    context: InstructionContext,
    sheet: number,
    rules: [RuleLocation, RuleLocation],
    dice: SheetDice,
  ) => unknown,
): RandomOperation {
  return (context, dice) => {
    const sheet = dice.sheet(context.model);
    const rules = rulesOf(context.worksheet(sheet));
    // The two picks are independent and may be the same rule; with a single rule on the sheet they
    // always are.
    return rules.length && operate(context, sheet, [dice.pick(rules), dice.pick(rules)], dice);
  };
}

function onName(operate: (context: InstructionContext, key: NameKey, dice: SheetDice) => unknown): RandomOperation {
  return (context, dice) => {
    // Names that start with _xl are reserved for built-in names such as print areas, so they are
    // neither renamed nor removed here.
    const names = context.model.workbook.definedNames.definedName.filter(({ name }) => !name?.startsWith("_xl"));
    const own = names.length ? dice.pick(names) : undefined;
    // The sheet index is part of the key, since a workbook and each of its sheets may define the
    // same name.
    return own && operate(context, { name: own.name!, sheetIndex: own.localSheetId }, dice);
  };
}

function anyReference({ model }: InstructionContext, dice: SheetDice): string {
  const path = dice.block(model);
  // Looks up the sheet name by the index from the path, so the sheet list and the worksheets must
  // be in the same order.
  return absoluteReferenceText(model.workbook.sheets.sheet[path[0]]!.name!, rangeOf(path));
}

function anyFilter(context: InstructionContext, dice: SheetDice): FilterLocation {
  const sheet = dice.sheet(context.model);
  // An undefined table index means the filter of the sheet itself. With two tables the pick is
  // among undefined, 0 and 1, and nothing checks here that a filter exists there.
  return { sheet, tableIndex: dice.pick([undefined, ...context.worksheet(sheet).tableParts.tablePart.keys()]) };
}

function anyRect(dice: SheetDice): DrawingRect {
  // Position varies and size is fixed. The offsets are not zero, so the drawing doesn't start
  // exactly at the corner of a cell.
  return { colIndex: dice.below(10), colOffset: 4, rowIndex: dice.below(20), rowOffset: 3, width: 480, height: 288 };
}
