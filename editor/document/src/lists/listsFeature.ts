/*
 * Connects the list commands to the toolbar, the format menu and the context menu. Each list mode
 * gets a submenu whose main action switches the list on or off and whose entries apply a
 * particular definition. The context menu works on the first selected paragraph and appears only
 * if that paragraph is numbered, a condition that its two actions rely on. Active and selected
 * states are derived from the list mode store and the list at the selection.
 */
import { type Action, actionChoice, type Feature, type Submenu } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { formatNumber, type ParagraphNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { paragraphOf } from "../positions/positions.ts";
import { paragraphsToFormat } from "../positions/selectedNodes.ts";
import { applyListToSelection, toggleList } from "./applyListToSelection.ts";
import { continueNumbering, findListToContinue, restartNumbering } from "./continueNumbering.ts";
import { listModeStore } from "./ListModeStore.ts";
import { hasLabelsOf, type ListDefinition, type ListMode, listDefinitions, listModeOf } from "./listDefinitions.ts";

const { t } = createMessages({
  list: { ru: "Список", en: "List", tr: "Liste", kk: "Тізім" },
  bullet: { ru: "Маркированный список", en: "Bulleted list", tr: "Madde işaretli liste", kk: "Таңбаланған тізім" },
  continue: {
    ru: "Продолжить нумерацию",
    en: "Continue numbering",
    tr: "Numaralandırmaya devam et",
    kk: "Нөмірлеуді жалғастыру",
  },
  restart: {
    ru: "Начать заново с {first}",
    en: "Restart at {first}",
    tr: "{first} ile yeniden başlat",
    kk: "Қайтадан бастау: {first}",
  },
  numbered: { ru: "Нумерованный список", en: "Numbered list", tr: "Numaralı liste", kk: "Нөмірленген тізім" },
});

/**
 * Needs a definition as its argument, which the submenu entries supply through `actionChoice`.
 */
const applyList: Action<ListDefinition> = {
  name: "applyList",
  label: t("list"),
  edits: true,
  run: (definition) => applyListToSelection(definition),
};

/** Returns the first labels of three levels: "1. 1.1. 1.1.1." */
function sampleOf({ labelAt }: ListDefinition): string {
  // Placeholders count from 1 and levels from 0, hence `above - 1`. At the third level of the
  // legal list, `%1.%2.%3.` becomes `1.1.1.`, while the standard list gives `1.`, `a.` and `i.`.
  // Bullets contain no placeholder and stay unchanged.
  const labels = [0, 1, 2].map((level) =>
    labelAt(level)[1].replace(/%(\d)/g, (_, above) => formatNumber(1, labelAt(above - 1)[0])),
  );
  return labels.join("\u2003");
}

/**
 * The submenu and its main action share label and icon but need distinct names: `bulletLists`
 * contains `bulletList`.
 */
function menuOf(mode: ListMode, icon: "bulletList" | "numberedList"): Submenu & { mainAction: Action } {
  const formatting = { label: t(mode), icon, edits: true };
  const isActive = () => listModeStore.values.mode === mode;
  return {
    ...formatting,
    name: `${icon}s`,
    mainAction: { ...formatting, name: icon, isActive, run: () => toggleList(mode) },
    entries() {
      // In a list of the other mode there is nothing to compare, so no entry is marked as
      // selected.
      const list = isActive() ? paragraphOf(editorSelection.first.from).numberingStyle : undefined;
      return listDefinitions[mode].map((definition) => {
        const isSelected = list !== undefined && hasLabelsOf(list, definition);
        return actionChoice(applyList, definition, { key: definition.id, label: sampleOf(definition), isSelected });
      });
    },
  };
}

/** Returns the item that the context menu applies to, or `undefined` if it has no number. */
function numberedItem(): ParagraphNode | undefined {
  const [item] = paragraphsToFormat();
  return item && listModeOf(item) === "numbered" ? item : undefined;
}

/** Returns the item's number as if its list began with it. */
function firstNumberOf({ numberingNode }: ParagraphNode): string {
  return formatNumber(1, numberingNode?.numFmt?.val);
}

const continueList: Action = {
  name: "continueNumbering",
  label: t("continue"),
  edits: true,
  // The assertion holds because `isShown` of the context menu group has already required a
  // numbered item. Offering this action elsewhere would need its own check.
  isEnabled: () => findListToContinue(numberedItem()!) !== undefined,
  run: () => continueNumbering(numberedItem()!),
};

const restartList: Action = {
  name: "restartNumbering",
  // A function, because the number format depends on the item: `1` for decimal numbers, `a` for
  // lowercase letters.
  label: () => t("restart", { first: firstNumberOf(numberedItem()!) }),
  edits: true,
  isEnabled() {
    const item = numberedItem()!;
    // Disabled if the item already has the first number at its level. The added 1 turns the
    // zero-based level into a count of levels.
    return item.numberingNode?.getChapterNumber((item.numberingLevel ?? 0) + 1) !== firstNumberOf(item);
  },
  run: () => restartNumbering(numberedItem()!),
};

const menus = [menuOf("bullet", "bulletList"), menuOf("numbered", "numberedList")];
/**
 * The same action objects serve the toolbar submenus and the format menu, so both show the same
 * active state.
 */
const switches = menus.map(({ mainAction }) => mainAction);

/** Bulleted and numbered lists. */
export const listsFeature: Feature = {
  actions: [applyList, ...switches],
  menus: { format: [{ order: 40, entries: switches }] },
  toolbar: [{ order: 60, entries: menus }],
  contextMenu: [{ order: 50, isShown: () => numberedItem() !== undefined, entries: [continueList, restartList] }],
};
