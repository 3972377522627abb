/*
 * Shows a form for the number format of the selected cells and applies the format code that
 * results. The form stores just a category and a code: options such as decimals and symbol are
 * read from the code, and changing one writes a new code through `onChange`. When the category
 * changes, `firstCodeOf` makes a code to start from, `Options` shows the fields that suit it, and
 * `Sample` previews the result. Applying runs `setFormat` only if a code has been set.
 */
import {
  Checkbox,
  FieldRow,
  FormDialog,
  type MenuItem,
  modalStore,
  NumberField,
  Select,
  TextField,
  useFormChanges,
} from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import {
  dateFormatsOf,
  defaultNumberSettings,
  type FormatCategory,
  formatCategoryOf,
  fractionFormats,
  type NumberSettings,
  negativeStyles,
  numberFormatOf,
  readNumberSettings,
  readTypedFormat,
  timeFormats,
} from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { setNumberFormatDecimals } from "@zorvy/sheet-operations";
import { useState } from "react";
import { activeCellStyleStore } from "./ActiveCellStyleStore.ts";
import { currencySymbols } from "./currencySymbols.ts";
import { activeNumber, formatSample } from "./formatSample.ts";
import { t } from "./messages.ts";
import { setFormat } from "./numberFormatActions.ts";
import "./NumberFormatDialog.css";

const MAX_DECIMALS = 30;
const MAX_CODE_LENGTH = 255;
const CATEGORIES = [
  "general",
  "number",
  "currency",
  "accounting",
  "date",
  "time",
  "percent",
  "fraction",
  "scientific",
  "text",
  "custom",
] as const satisfies readonly FormatCategory[];
const SYMBOLS = currencySymbols(["₽", "$", "€", "£", "¥", "₺", "₸"]);

interface Changes {
  category: FormatCategory;
  code: string;
}

/**
 * The dialog for the number format of the selected cells. Options that the user doesn't change stay as they are in the
 * cells.
 */
export function NumberFormatDialog() {
  // Read once when the dialog opens, so the comparisons with `before` keep their basis even if the
  // cell's format changes meanwhile.
  const [before] = useState(() => activeCellStyleStore.format?.formatCode ?? "General");
  const { changed, change, latest } = useFormChanges<Changes>();
  // The category follows from the code until the user changes something. After that the stored one
  // counts, so that typing `@` as a custom format doesn't switch the form to another category.
  const { code = before, category = formatCategoryOf(code) } = changed;
  // Only a format that the user has typed is in the notation of their language.
  const read = ({ code = before, category }: Partial<Changes>) =>
    category === "custom" && code !== before ? readTypedFormat(code, getLocale()) : code;
  // `undefined` means that the typed format can't be read. The code field then shows an error, and
  // the sample is empty.
  const chosen = read(changed);
  const apply = () => {
    const chosen = read(latest());
    // Leaves before the dialog closes, so the user can correct the code.
    if (chosen === undefined) return;
    modalStore.closeModal();
    // Without a change there is no code and no action runs, so selected cells with differing
    // formats keep them. An emptied custom code counts as "General".
    if (latest().code !== undefined) actionTable.run(setFormat, "Popup", chosen || "General");
  };
  return (
    <FormDialog title={t("number_format")} testId="number-format" onApply={apply}>
      <Select<FormatCategory>
        label={t("category")}
        testId="format-category"
        popupWidth="fit"
        items={CATEGORIES.map((itemKey) => ({ itemKey, label: t(`format_${itemKey}`) }))}
        selectedKey={category}
        onChange={(category) => change({ category, code: firstCodeOf(category, chosen ?? before) })}
      />
      <Options
        category={category}
        code={code}
        isRefused={chosen === undefined}
        onChange={(code) => change({ category, code })}
      />
      <Sample code={chosen} />
    </FormDialog>
  );
}

/** Returns the first format of a category, with the matching options of the previous format. */
function firstCodeOf(category: FormatCategory, code: string): string {
  const former = formatCategoryOf(code);
  // A custom format starts from the present code, so the user can adapt it. Choosing the same
  // category again keeps its options.
  if (category === "custom" || category === former) return code;
  if (category === "general") return "General";
  if (category === "text") return "@";
  const [first] = codesOf(category);
  // Dates, times and fractions have lists and start with their first entry. The other categories
  // get an empty list and go on below.
  if (first) return first;
  // Going from currency to percent keeps settings such as the decimals. A date has none to keep,
  // so the defaults apply, with grouping switched on.
  const hasDecimals = NUMERIC.includes(former);
  const settings = hasDecimals ? readNumberSettings(code) : { ...defaultNumberSettings, isGrouped: true };
  // A plain number has no symbol, so currency formats made from it take the first one of the list.
  const symbol = settings.symbol || SYMBOLS[0];
  return numberFormatOf(category as "number", { ...settings, symbol });
}

/**
 * The categories whose codes `readNumberSettings` and `numberFormatOf` handle. They decide both
 * which fields appear and whether a change of category keeps the settings.
 */
const NUMERIC: readonly FormatCategory[] = ["number", "currency", "accounting", "percent", "scientific"];

/** Returns the formats of a category that has a list of formats. */
function codesOf(category: FormatCategory): readonly string[] {
  if (category === "date") return dateFormatsOf(getLocale());
  return category === "time" ? timeFormats : category === "fraction" ? fractionFormats : [];
}

interface OptionsProps {
  category: FormatCategory;
  code: string;
  onChange(code: string): void;
}

function Options({ category, code, isRefused, onChange }: OptionsProps & { isRefused: boolean }) {
  if (category === "custom")
    return (
      <TextField
        label={t("code")}
        description={t("code_hint")}
        testId="format-code"
        maxLength={MAX_CODE_LENGTH}
        error={isRefused ? t("no_format") : undefined}
        value={code}
        onChange={onChange}
      />
    );
  if (NUMERIC.includes(category)) return <NumberOptions category={category} code={code} onChange={onChange} />;
  const codes = codesOf(category);
  // "general" and "text" have a single format each, so there is nothing to choose.
  if (!codes.length) return null;
  // A cell may have a code that isn't in the list. Then no item matches `selectedKey`, and the
  // placeholder shows what the code looks like.
  return (
    <Select
      label={t("look")}
      testId="format-look"
      popupWidth="fit"
      placeholder={formatSample(code).value}
      items={codes.map((itemKey) => ({ itemKey, label: formatSample(itemKey).value }))}
      selectedKey={code}
      onChange={onChange}
    />
  );
}

function NumberOptions({ category, code, onChange }: OptionsProps) {
  const settings = readNumberSettings(code);
  // Builds the whole code anew from the settings with the changes on top, so the result holds just
  // what the settings can express.
  const write = (changes: Partial<NumberSettings>) =>
    onChange(numberFormatOf(category as "number", { ...settings, ...changes }));
  const hasSymbol = category === "currency" || category === "accounting";
  const isListed = !settings.symbol || SYMBOLS.includes(settings.symbol);
  // A symbol from the cell that isn't listed goes first, so that the field can show it as
  // selected. Only accounting also offers the empty symbol, which is labelled as none.
  const symbols = [...(isListed ? [] : [settings.symbol]), ...SYMBOLS, ...(category === "accounting" ? [""] : [])];
  // The key of each look is its index as text, which `onChange` turns back into a number. A style
  // that isn't in `negativeStyles` gives "-1", which matches no item, so the placeholder shows the
  // sample of the present code. The samples use -1234.5, as it shows the sign, the grouping and a
  // decimal.
  const looks = negativeStyles.map((negative, at): MenuItem => {
    const { value, color } = formatSample(numberFormatOf(category as "number", { ...settings, negative }), -1234.5);
    return { itemKey: `${at}`, label: <span style={{ color: color?.toString() }}>{value}</span> };
  });
  return (
    <>
      <FieldRow>
        <NumberField
          label={t("decimals")}
          testId="format-decimals"
          min={0}
          max={MAX_DECIMALS}
          decimals={0}
          value={settings.decimals}
          // Only the decimals change, so that parts of the format are kept that have no option here.
          onChange={(decimals) => onChange(setNumberFormatDecimals(code, decimals))}
        />
        {hasSymbol && (
          <Select
            label={t("symbol")}
            testId="format-symbol"
            items={symbols.map((itemKey) => ({ itemKey, label: itemKey || t("no_symbol") }))}
            selectedKey={settings.symbol}
            onChange={(symbol) => write({ symbol })}
          />
        )}
      </FieldRow>
      {category === "number" && (
        <Checkbox
          label={t("groups")}
          testId="format-groups"
          isSelected={settings.isGrouped}
          onChange={(isGrouped) => write({ isGrouped })}
        />
      )}
      {(category === "number" || category === "currency") && (
        <Select
          label={t("negative_numbers")}
          testId="format-negative"
          popupWidth="fit"
          placeholder={formatSample(code, -1234.5).value}
          items={looks}
          selectedKey={`${negativeStyles.indexOf(settings.negative!)}`}
          onChange={(at) => write({ negative: negativeStyles[Number(at)] })}
        />
      )}
    </>
  );
}

/** The number of the active cell in the new format. */
function Sample({ code }: { code: string | undefined }) {
  // A refused code is `undefined` and leaves the output empty, while an empty string still goes to
  // `formatSample`.
  const { value, color } = code === undefined ? { value: "", color: undefined } : formatSample(code, activeNumber());
  return (
    <output className="zrv-format-sample" aria-label={t("sample")} style={{ color: color?.toString() }}>
      {value}
    </output>
  );
}
