/*
 * Builds the actions for alignment, line spacing, indents, tab keys and display of marks, and
 * registers them as one feature. The actions are plain objects created once when the module loads,
 * and the same objects are shared by the action list, the menus and the toolbar. What depends on
 * the current selection is therefore wrapped in functions that read paragraphSettingsStore or
 * editorSelection when called. Alignment and line spacing both end in formatParagraphs, while
 * indents go through changeIndent. The tab keys are separate actions, but their use can be counted
 * as that of the indent actions.
 */
import { viewSettings } from "@zorvy/core";
import { formatDecimal, type IconName } from "@zorvy/design-system/core";
import {
  type Action,
  type ActionPlace,
  actionChoice,
  actionTable,
  type Feature,
  lazyComponent,
  openDialog,
  type Submenu,
} from "@zorvy/editor-shared";
import { BreakIdentity } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterBefore } from "../positions/positions.ts";
import { layOutAndFindCursor } from "../selection/screen/findOnPages.ts";
import { changeIndent, type IndentDirection } from "./changeIndent.ts";
import { formatParagraphs } from "./formatParagraphs.ts";
import { handleTabKey, tabLeavesCell } from "./handleTabKey.ts";
import { t } from "./messages.ts";
import type { TextAlign } from "./ParagraphSettings.ts";
import { paragraphSettingsStore } from "./ParagraphSettingsStore.ts";
import { setParagraphSettings } from "./setParagraphSettings.ts";

/** In lines. */
const LINE_SPACINGS = [1, 1.15, 1.5, 2, 2.5, 3];

const ParagraphDialog = lazyComponent(() => import("./ParagraphDialog.tsx"), "ParagraphDialog");

/** The argument "tabs" opens the page for tab stops. */
export const openParagraphDialog: Action<"tabs" | undefined> = {
  name: "openParagraphDialog",
  label: t("open_dialog"),
  icon: "paragraphMark",
  edits: true,
  // The argument becomes the dialog's `page` property. Without an argument it is undefined, and
  // the dialog decides what to show.
  run: (page) => openDialog(ParagraphDialog, { page }, { modalProps: { size: "md" } }),
};

function alignmentOf(textAlign: TextAlign, name: IconName, key: string): Action {
  return {
    name,
    label: t(textAlign),
    icon: name,
    keys: [key],
    edits: true,
    // Read on each call, because the action object outlives any selection.
    isActive: () => paragraphSettingsStore.values.textAlign === textAlign,
    run: () => formatParagraphs({ textAlign }),
  };
}

const alignments = [
  alignmentOf("start", "alignLeft", "Mod+KeyL"),
  alignmentOf("center", "alignCenter", "Mod+KeyE"),
  alignmentOf("end", "alignRight", "Mod+KeyR"),
  alignmentOf("both", "alignJustify", "Mod+KeyJ"),
];

/**
 * A function and not an array, so that the selected choice is worked out again whenever the
 * entries are requested.
 */
const lineSpacingChoices = () =>
  LINE_SPACINGS.map((value) => {
    const shown = paragraphSettingsStore.values.lineSpacing;
    // The number alone isn't enough. A spacing of 2 under a rule other than "auto" leaves the
    // choice "2" unselected, and so does an undefined spacing.
    const isSelected = shown?.rule === "auto" && shown.value === value;
    // All choices run the same action, so each needs a key of its own, such as "lineSpacing.1.15".
    const formatting = { key: `lineSpacing.${value}`, label: formatDecimal(value, 2), isSelected };
    return actionChoice(setParagraphSettings, { lineSpacing: { rule: "auto", value } }, formatting);
  });

const lineSpacing: Submenu = {
  name: "lineSpacing",
  label: t("line_spacing"),
  icon: "lineSpacing",
  edits: true,
  // The dialog is added here for the toolbar. The Format menu lists the dialog itself, and so
  // replaces these entries with the bare choices.
  entries: () => [...lineSpacingChoices(), "-", openParagraphDialog],
};

function indentOf(name: string, label: string, icon: IconName, direction: IndentDirection): Action {
  // For direction 1 and the toolbar this gives ["Paragraph", "Increase_indent", "Click",
  // "Toolbar"].
  const usagePathOf = (position: ActionPlace) => [
    "Paragraph",
    direction > 0 ? "Increase_indent" : "Decrease_indent",
    "Click",
    position,
  ];
  const tallyoPath = {
    Toolbar: usagePathOf("Toolbar"),
    Menu: usagePathOf("Menu"),
    Shortcut: usagePathOf("Shortcut"),
  };
  return { name, label, icon, edits: true, tallyoPath, run: () => changeIndent(direction) };
}

const decreaseIndent = indentOf("decreaseIndent", t("decrease_indent"), "outdent", -1);
const increaseIndent = indentOf("increaseIndent", t("increase_indent"), "indent", 1);
/**
 * In the order of the toolbar. The Format menu shows a reversed copy, which leaves this array as
 * it is.
 */
const indents = [decreaseIndent, increaseIndent];

function tabKey(name: string, key: string, direction: IndentDirection): Action {
  return {
    name,
    keys: [key],
    repeats: true,
    edits: true,
    isEnabled: () => !tabLeavesCell(),
    run(_, position) {
      // The position of the caret is determined before the key is handled, because handling it can
      // change the layout.
      const isCounted = handleTabKey(direction, isCaretAtStartOfLine());
      // Counted under the indent action with the same direction, not under the name of the tab
      // action.
      if (isCounted) actionTable.count(direction > 0 ? increaseIndent : decreaseIndent, position);
    },
  };
}

/** Whether the caret is displayed at the start of a line that begins within a paragraph. */
function isCaretAtStartOfLine(): boolean {
  const { caret } = editorSelection;
  const left = caret && characterBefore(caret);
  // After a break the line starts there in any case, so it doesn't count as a line that was
  // wrapped.
  if (!caret || !left || BreakIdentity.is(left.from.node)) return false;
  // The caret is at the start of a wrapped line if the character before it begins on another line.
  // In "one two", wrapped after the space, this is true before "t" and false before "w".
  return layOutAndFindCursor(caret)?.line !== layOutAndFindCursor(left.from)?.line;
}

/**
 * Has no `edits`, unlike the formatting actions, because it changes a view setting and not the
 * document.
 */
const showMarks: Action = {
  name: "showNonPrintable",
  label: t("marks"),
  icon: "paragraphMark",
  isActive: () => viewSettings.showNonPrintable,
  run: () => (viewSettings.showNonPrintable = !viewSettings.showNonPrintable),
};

/** Paragraph formatting, and the keys for indenting. */
export const paragraphsFeature: Feature = {
  actions: [
    ...alignments,
    ...indents,
    ...[setParagraphSettings, openParagraphDialog, showMarks],
    ...[tabKey("tab", "Tab", 1), tabKey("shiftTab", "Shift+Tab", -1)],
  ],
  menus: {
    format: [
      {
        order: 30,
        entries: [
          { name: "alignment", label: t("alignment"), icon: "alignLeft", edits: true, entries: alignments },
          { ...lineSpacing, entries: lineSpacingChoices },
          openParagraphDialog,
        ],
      },
      { order: 50, entries: indents.toReversed() },
    ],
    view: [{ order: 20, entries: [showMarks] }],
  },
  toolbar: [
    { order: 50, entries: [...alignments, lineSpacing] },
    { order: 60, isRarelyNeeded: true, entries: indents },
  ],
  contextMenu: [{ order: 80, entries: [openParagraphDialog] }],
};
