import { absoluteReferenceText } from "@zorvy/formulas";
import { type RangePath, rangeOf, toSqref, WHOLE_SHEET } from "@zorvy/ranges";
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
import type { InstructionContext } from "../InstructionContext.ts";
import { removeHyperlinksInPath, setHyperlink } from "../links/hyperlinks.ts";
import {
  addDefinedName,
  type NameKey,
  removeDefinedName,
  renameDefinedName,
  updateDefinedName,
} from "../names/definedNames.ts";
import {
  createDataValidation,
  dataValidationFieldsFromForm,
  removeDataValidations,
  updateDataValidation,
} from "../validations/dataValidations.ts";
import { validationId, validationsOf } from "../validations/validationIndexOf.ts";
import type { Dice } from "./Dice.ts";
import type { RandomOperation } from "./randomOperations.ts";

const TEXTS = ["Проверить", "a < b & c", " two\nlines "];
const NAMES = ["Ставка", "ставка", "Total_2026", "tax.rate", "Q1"];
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

export const randomCommentOperations: Readonly<Record<string, RandomOperation>> = {
  addComment: (context, dice) => addCommentFromAuthor(context, dice.cell(context.model), dice.pick(TEXTS)),
  replyToThread: onComment((context, sheet, id, dice) => replyToThread(context, sheet, id, dice.pick(TEXTS))),
  updateComment: onComment((context, sheet, id, dice) =>
    updateThreadedComment(context, sheet, id, dice.oneIn(2) ? { text: dice.pick(TEXTS) } : { done: dice.oneIn(2) }),
  ),
  detachThread: onComment(detachThread),
  deleteComment: onComment(deleteThreadedComment),
  setNote: (context, dice) => setNote(context, dice.cell(context.model), dice.pick([...TEXTS, ""])),
  convertNote(context, dice) {
    const comment = anyCellComment(context, dice);
    return comment && convertNoteToThread(context, comment.cell);
  },
  pasteComment(context, dice) {
    const comment = anyCellComment(context, dice);
    return comment && pasteComment(context, comment, dice.cell(context.model));
  },
  moveComments(context, dice) {
    const srcPath = dice.block(context.model);
    const [top, left, bottom, right] = rangeOf(srcPath);
    const [sheet, row, col] = dice.cell(context.model);
    const dstPath: RangePath = [sheet, row, col, row + bottom - top, col + right - left];
    moveComments(context, { srcPath, dstPath });
  },
  removeComments: (context, dice) =>
    removeCommentsInPath(context, dice.range(context.model), { detach: dice.oneIn(2) }),
};

/** The operations on what lies on the cells and over them, and on names. */
export const randomFeatureOperations: Readonly<Record<string, RandomOperation>> = {
  ...randomCommentOperations,

  setHyperlink(context, dice) {
    const link = dice.oneIn(2)
      ? { target: "https://example.com/?a=1&b=я", tooltip: "Сайт" }
      : { location: anyReference(context, dice) };
    return setHyperlink(context, dice.block(context.model), link, dice.pick([undefined, ...TEXTS]));
  },
  removeHyperlinks: (context, dice) => removeHyperlinksInPath(context, dice.range(context.model)),

  createValidation(context, dice) {
    const path = dice.range(context.model);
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
    const change = dice.oneIn(2) ? { rule: dice.pick(RULES) } : { ranges: [rangeOf(dice.range(context.model, sheet))] };
    changeConditionalFormats(context, sheet, {
      update: [{ location: first, ...change }],
      remove: dice.oneIn(2) ? [second] : [],
    });
  }),
  moveRule: onRules((context, sheet, [from, to]) => moveConditionalFormattingRule(context, sheet, from, to)),

  addName(context, dice) {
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
};

function onComment(
  operate: (context: InstructionContext, sheet: number, id: string, dice: Dice) => unknown,
): RandomOperation {
  return (context, dice) => {
    const sheet = dice.sheet(context.model);
    const comments = threadsOf(context.worksheet(sheet)).flatMap(({ root, replies }) => [root, ...replies]);
    return comments.length && operate(context, sheet, dice.pick(comments).id!, dice);
  };
}

function anyCellComment(context: InstructionContext, dice: Dice) {
  const comments = readComments(context, [dice.sheet(context.model), ...WHOLE_SHEET]);
  return comments.length ? dice.pick(comments) : undefined;
}

function onRules(
  operate: (context: InstructionContext, sheet: number, rules: [RuleLocation, RuleLocation], dice: Dice) => unknown,
): RandomOperation {
  return (context, dice) => {
    const sheet = dice.sheet(context.model);
    const rules = rulesOf(context.worksheet(sheet));
    return rules.length && operate(context, sheet, [dice.pick(rules), dice.pick(rules)], dice);
  };
}

function onName(operate: (context: InstructionContext, key: NameKey, dice: Dice) => unknown): RandomOperation {
  return (context, dice) => {
    const names = context.model.workbook.definedNames.definedName.filter(({ name }) => !name?.startsWith("_xl"));
    const own = names.length ? dice.pick(names) : undefined;
    return own && operate(context, { name: own.name!, sheetIndex: own.localSheetId }, dice);
  };
}

function anyReference({ model }: InstructionContext, dice: Dice): string {
  const path = dice.block(model);
  return absoluteReferenceText(model.workbook.sheets.sheet[path[0]]!.name!, rangeOf(path));
}
