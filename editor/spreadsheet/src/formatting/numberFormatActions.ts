/*
 * Offers number formats as actions, menus and items for a select field. The formatting actions
 * settle on a format code and pass it to change, which applies it to the selected cells through
 * changeCells. A format counts as selected if its code matches that of the active cell, or the one
 * a caller gives. The chosen currency is kept in lastCurrency, so the currency button can repeat
 * it, and the descriptions come from formatSample.
 */
import type { MenuItem } from "@zorvy/design-system/core";
import { type Action, actionChoice, lazyComponent, openDialog, type Submenu } from "@zorvy/editor-shared";
import { currencyFormatOf, defaultNumberSettings, fractionFormats, numberFormatOf } from "@zorvy/formulas";
import { setNumberFormat, setNumberFormatDecimals } from "@zorvy/sheet-operations";
import { observable, service } from "@zorvy/signals";
import { changeCells } from "../editing/changeCells.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { activeCellStyleStore as active } from "./ActiveCellStyleStore.ts";
import { currencyIcon, currencySymbols } from "./currencySymbols.ts";
import { formatSample } from "./formatSample.ts";
import { t } from "./messages.ts";

const FORMATS = [
  ["general", "General"],
  ["number", "#,##0.00"],
  ["percent", "0.00%"],
  ["scientific", "0.00E+00"],
  ["text", "@"],
  ["date", "mm-dd-yy"],
  ["long_date", "[$-F800]dddd, mmmm dd, yyyy"],
  ["date_time", "m/d/yy h:mm"],
  ["time", "h:mm:ss"],
  ["elapsed", "[h]:mm:ss"],
] as const;

/** The long date of the system is one format, whatever follows its marker. */
function isSameFormat(code: string, other = ""): boolean {
  // [$-F800]dddd and [$-x-sysdate]dddd, mmmm dd, yyyy count as equal, because both codes start
  // with a marker. One marker is not enough.
  return code === other || [code, other].every((each) => /^\[\$-(F800|x-sysdate)\]/i.test(each));
}

/**
 * The code comes from a function, so it is worked out when the edit runs, not when the action
 * starts.
 */
const change = (name: string, codeOf: () => string) =>
  void changeCells(name, selectedPaths(), (context, paths) => setNumberFormat(context, paths, codeOf()));

export const setFormat: Action<string> = {
  name: "SetNumberFormat",
  edits: true,
  run: (code) => change("SetNumberFormat", () => code),
};

/** The currency that was last chosen. */
class LastCurrency {
  /**
   * Starts with the user's own currency, which currencySymbols puts first.
   */
  @observable.ref accessor symbol = currencySymbols()[0];
}
const lastCurrency = service(LastCurrency);

/** Without an argument, the last chosen currency is used. */
export const setCurrency: Action<string | undefined> = {
  name: "DataFormatCurrency",
  label: () => t("currency", { symbol: lastCurrency.symbol }),
  icon: currencyIcon(),
  edits: true,
  // Only the exact code with two decimals counts, so a format with the same symbol but other
  // decimals leaves the button inactive.
  isActive: () => active.format?.formatCode === currencyFormatOf(lastCurrency.symbol, 2),
  run(symbol = lastCurrency.symbol) {
    // Stored before the edit, so a choice from the menu becomes the default of the next run
    // without an argument, and the label follows it.
    lastCurrency.symbol = symbol;
    change("DataFormatCurrency", () => currencyFormatOf(symbol, 2));
  },
};

/** The names in the usage statistics for currencies that are offered in every language. */
const CURRENCY_USES: Readonly<Record<string, string>> = {
  "₽": "DataFormatRub",
  "¥": "DataFormatCny",
  $: "DataFormatUsd",
  "€": "DataFormatEur",
};

const CURRENCY_SAMPLE = 1000.12;

/**
 * The user's own currency, such as ₺ for Turkish, can lack an entry in CURRENCY_USES, and its name
 * is then undefined.
 */
const currencyChoices = () =>
  currencySymbols().map((symbol) =>
    actionChoice(setCurrency, symbol, {
      label: t("currency", { symbol }),
      description: formatSample(currencyFormatOf(symbol, 2), CURRENCY_SAMPLE).value,
      isSelected: symbol === lastCurrency.symbol,
      use: { specialTallyoNameForVoid: CURRENCY_USES[symbol] },
    }),
  );

export const currencyMenu: Submenu = {
  name: "currencies",
  label: t("format_currency"),
  icon: currencyIcon(),
  edits: true,
  mainAction: setCurrency,
  entries: currencyChoices,
};

export const percentFormat: Action = {
  name: "DataFormatPercent",
  label: t("format_percent"),
  icon: "percent",
  keys: ["Mod+Shift+Digit5"],
  edits: true,
  // The entry in FORMATS uses 0.00%, so choosing percent there does not make this button active.
  isActive: () => active.format?.formatCode === "0%",
  run: () => change("DataFormatPercent", () => "0%"),
};

/** Returns the number of decimals in a format code. */
function decimalsOf(code: string): number {
  // Counts the placeholders after the first point that has any: #,##0.00 gives 2 and 0% gives 0.
  // In a code with several sections, the first match decides.
  return /\.([0#?]+)/.exec(code)?.[1]?.length ?? 0;
}

const shiftDecimals = (name: string, label: string, icon: "decimalsMore" | "decimalsFewer", step: 1 | -1): Action => {
  // Worked out on each call, so that it follows the active cell. From 0.00% it is 3 for more and 1
  // for fewer; from General, which has no point, it is 1 and -1.
  const next = () => decimalsOf(active.format?.formatCode ?? "") + step;
  return {
    name,
    label,
    icon,
    edits: true,
    // At 0 decimals, fewer would give -1, and at 30, more would give 31, so that button is then
    // off.
    isEnabled: () => next() >= 0 && next() <= 30,
    run: () => change(name, () => setNumberFormatDecimals(active.format?.formatCode ?? "General", next())),
  };
};

export const decimalActions: readonly Action[] = [
  shiftDecimals("DecimalsFewer", t("fewer_decimals"), "decimalsFewer", -1),
  shiftDecimals("DecimalsMore", t("more_decimals"), "decimalsMore", 1),
];

const dialog = lazyComponent(() => import("./NumberFormatDialog.tsx"), "NumberFormatDialog");

export const openNumberFormats: Action = {
  name: "OpenNumberFormats",
  label: t("other_formats"),
  keys: ["Mod+Digit1"],
  edits: true,
  isEnabled: () => !!active.format,
  run: () => openDialog(dialog, {}),
};

export const numberFormatMenu: Submenu = {
  name: "numberFormat",
  label: t("number_format"),
  icon: "numberFormat",
  edits: true,
  entries: () => [
    ...FORMATS.map(([kind, code]) =>
      actionChoice(setFormat, code, {
        label: t(`format_${kind}`),
        description: kind === "text" ? undefined : formatSample(code).value,
        isSelected: isSameFormat(code, active.format?.formatCode),
      }),
    ),
    "-",
    currencyMenu,
    openNumberFormats,
  ],
};

/** Returns the number formats for a select field without a dialog for further formats. */
export function numberFormatItems(selected: string | undefined): MenuItem[] {
  // The accounting format uses the user's own currency, not the last chosen one.
  const [symbol] = currencySymbols();
  const others = [
    { itemKey: fractionFormats[0]!, label: t("format_fraction") },
    { itemKey: numberFormatOf("accounting", { ...defaultNumberSettings, symbol }), label: t("format_accounting") },
  ];
  const currencies = currencySymbols().map((symbol) => ({
    itemKey: currencyFormatOf(symbol, 2),
    label: t("currency", { symbol }),
  }));
  // Unlike in the menu, the text format gets a sample as its description here as well.
  return [...FORMATS.map(([kind, itemKey]) => ({ itemKey, label: t(`format_${kind}`) })), ...others, ...currencies].map(
    (item) => ({
      ...item,
      description: formatSample(item.itemKey).value,
      isSelected: isSameFormat(item.itemKey, selected),
    }),
  );
}
