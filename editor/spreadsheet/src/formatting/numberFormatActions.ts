import { type Action, choice, type Submenu } from "@zorvy/editor-shared";
import { currencyFormatOf, numberFormatterOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { setNumberFormat, setNumberFormatDecimals } from "@zorvy/sheet-operations";
import { changeCells, selectedPaths } from "../editing/changeCells.ts";
import { activeCellStyleStore as active } from "./ActiveCellStyleStore.ts";
import { t } from "./messages.ts";

/** What the formats are shown with: a number, or a moment. */
const SAMPLE = 1234.5;
const MOMENT = 45_366.5625;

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

const CURRENCIES = { DataFormatRub: "₽", DataFormatUsd: "$", DataFormatEur: "€", DataFormatCny: "¥" } as const;

const change = (name: string, codeOf: () => string) =>
  void changeCells(name, selectedPaths(), (context, paths) => setNumberFormat(context, paths, codeOf()));

export const setFormat: Action<string> = {
  name: "SetNumberFormat",
  edits: true,
  run: (code) => change("SetNumberFormat", () => code),
};

export const currencyFormats: readonly Action[] = Object.entries(CURRENCIES).map(([name, symbol]) => ({
  name,
  label: t("currency", { symbol }),
  icon: "currency",
  edits: true,
  isActive: () => active.format?.formatCode === currencyFormatOf(symbol, 2),
  run: () => change(name, () => currencyFormatOf(symbol, 2)),
}));

export const percentFormat: Action = {
  name: "DataFormatPercent",
  label: t("format_percent"),
  icon: "percent",
  keys: ["Mod+Shift+Digit5"],
  edits: true,
  isActive: () => active.format?.formatCode === "0%",
  run: () => change("DataFormatPercent", () => "0%"),
};

/** How many decimals a code shows. */
function decimalsOf(code: string): number {
  return /\.([0#?]+)/.exec(code)?.[1]?.length ?? 0;
}

const shiftDecimals = (name: string, label: string, icon: "decimalsMore" | "decimalsFewer", step: 1 | -1): Action => {
  const next = () => decimalsOf(active.format?.formatCode ?? "") + step;
  return {
    name,
    label,
    icon,
    edits: true,
    isEnabled: () => next() >= 0 && next() <= 30,
    run: () => change(name, () => setNumberFormatDecimals(active.format?.formatCode ?? "General", next())),
  };
};

export const decimalShifts: readonly Action[] = [
  shiftDecimals("DecimalsFewer", t("fewer_decimals"), "decimalsFewer", -1),
  shiftDecimals("DecimalsMore", t("more_decimals"), "decimalsMore", 1),
];

function sampleOf(code: string): string {
  const isMoment = /[dmyh]/i.test(code.replace(/\[\$[^\]]*\]|General/g, ""));
  const options = { locale: getLocale(), date1904: false };
  return numberFormatterOf(code, options)(isMoment ? MOMENT : SAMPLE).value;
}

export const numberFormats: Submenu = {
  name: "numberFormat",
  label: t("number_format"),
  icon: "numberFormat",
  edits: true,
  entries: () => [
    ...FORMATS.map(([kind, code]) =>
      choice(setFormat, code, {
        label: t(`format_${kind}`),
        description: kind === "text" ? undefined : sampleOf(code),
        isSelected: active.format?.formatCode === code,
      }),
    ),
    "-",
    ...currencyFormats,
  ],
};
