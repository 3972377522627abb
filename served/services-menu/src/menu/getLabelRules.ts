/** The values that a text depends on. A rule returns one of them unchanged. */
export type LabelValues = Readonly<Record<string, string | number | boolean | undefined>>;

type Rule = (values: LabelValues) => LabelValues[string];

const countOf = ({ count }: LabelValues) => (typeof count === "number" && count ? count : 0);

const pluralByDigits: Rule = (values) => {
  const count = countOf(values);
  const [digit, tens] = [count % 10, count % 100];
  if (digit === 1 && tens !== 11) return values.one;
  return digit >= 2 && digit <= 4 && (tens < 10 || tens > 20) ? values.some : values.many;
};
const englishPlural: Rule = (values) => (countOf(values) === 1 ? values.one : values.some);

/** Returns the rules of a language for texts that depend on a number, gender or condition. */
export function getLabelRules(language: string) {
  const plural = language === "en" ? englishPlural : pluralByDigits;
  return {
    plural,
    /** Like `plural`, with a separate form for zero. */
    plural_adv: (values) => (countOf(values) === 0 ? values.none : plural(values)),
    gender: (values) => values[String(values.gender)],
    toggle: (values) => values[values.condition === true ? "true" : "false"],
  } satisfies Record<string, Rule>;
}
