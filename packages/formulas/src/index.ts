export { functionAtCaret, nameAtCaret, type TypedCall } from "./editing/functionAtCaret.ts";
export { canInsertRangeAt, insertRangeReference, typedReferences } from "./editing/insertRangeReference.ts";
export { toggleAbsolute } from "./editing/toggleAbsolute.ts";
export { calendarDayOf, dayNumberOf, START_OF_1904 } from "./formats/calendar.ts";
export type { FormattedValue } from "./formats/FormattedValue.ts";
export { fitNumberToWidth } from "./formats/fitNumberToWidth.ts";
export { formatAsText } from "./formats/formatAsText.ts";
export { formatGeneral } from "./formats/formatGeneral.ts";
export { calendarUnitOf, currencyFormatOf, currencySymbolOf, formatKindOf } from "./formats/formatKindOf.ts";
export { dateFormatsOf, fractionFormats, timeFormats } from "./formats/formatLists.ts";
export { getLocaleDateNames, localDateFormatsOf, separatorsOf } from "./formats/formatLocales.ts";
export {
  defaultNumberSettings,
  type FormatCategory,
  formatCategoryOf,
  type NumberSettings,
  negativeStyles,
  numberFormatOf,
  readNumberSettings,
} from "./formats/formatSettings.ts";
export { type NumberFormatter, numberFormatterOf } from "./formats/numberFormatterOf.ts";
export { readTypedFormat } from "./formats/readTypedFormat.ts";
export {
  acceptsArgumentCount,
  type FunctionCategory,
  type FunctionDeclaration,
  type ParameterKind,
  parameterAt,
} from "./functions/FunctionDeclaration.ts";
export { declarationOf, functionCatalogue } from "./functions/functionCatalogue.ts";
export type { FunctionHelpEntry, Suggestion } from "./help/functionHelp.ts";
export { loadFunctionHelp } from "./help/loadFunctionHelp.ts";
export { booleanNamed, localBooleanName } from "./language/booleanNames.ts";
export { errorNamed, localErrorName } from "./language/errorNames.ts";
export { formulaSeparatorsOf } from "./language/formulaSeparators.ts";
export { AI_FUNCTION, functionNamed, localFunctionName } from "./language/functionNames.ts";
export { extractFormulaPaths } from "./references/extractFormulaPaths.ts";
export {
  type FormulaReference,
  type RangeReference,
  replaceReferenceRange,
  type TableReference,
} from "./references/FormulaReference.ts";
export { LOST_REFERENCE, mapFormulaReferences, type ReferenceMap } from "./references/mapFormulaReferences.ts";
export { RowPattern } from "./references/RowPattern.ts";
export { absoluteReferenceText, parseReferenceText } from "./references/referenceText.ts";
export { shiftFormulaRelative, shiftRuleFormula } from "./references/shiftFormulaRelative.ts";
export { FormulaScanner } from "./syntax/FormulaScanner.ts";
export { FormulaTokenType } from "./syntax/FormulaToken.ts";
export { beginsFormula, isFormulaText } from "./syntax/isFormulaText.ts";
export { isSameName, quoteSheetName } from "./syntax/sheetPrefix.ts";
export { specifierColumns } from "./syntax/tableSpecifier.ts";
export { markImplicitIntersection } from "./tokens/markImplicitIntersection.ts";
export { normalizeFormula } from "./tokens/normalizeFormula.ts";
export { readTypedFormula } from "./tokens/readTypedFormula.ts";
export { tokenizeFormula } from "./tokens/tokenizeFormula.ts";
export { translateFormula } from "./tokens/translateFormula.ts";
export { parseDateText } from "./typed/parseDateText.ts";
export { parseFraction, parseTypedNumber, type TypedNumber, type TypedTextOptions } from "./typed/parseTypedNumber.ts";
export { dateLocaleOf, numberLocaleOf } from "./typed/tableLocales.ts";
