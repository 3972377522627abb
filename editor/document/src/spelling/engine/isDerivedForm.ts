const SURNAME_IN_CASE = /^([А-ЯЁ].*(?:[оеё]в|[иы]н))(?:а|у|ым|е|ой|ою|ы|ых|ыми)$/;
const NEGATED_PARTICIPLE =
  /^не(.{3,}(?:нн|[аеи]м|т|[ауюя]щ|[вкрсг]ш)(?:[ыи]й|ая|[ое]е|[ыи]е|[ое]го|[ое]му|[ыи]м|[ое]м|[ое]й|ую|[ыи]х|[ыи]ми)(?:ся)?)$/i;
const NEGATED_ACTION = /^не(.{3,}[нт]и(?:[еяюий]|ем|ям|ями|ях))$/i;

/**
 * Whether a Russian word is regularly made of one that the dictionary knows: a surname in another case, or a participle or an
 * action with "не", which are written as one word.
 */
export function isDerivedForm(word: string, isKnown: (word: string) => boolean): boolean {
  const source = (SURNAME_IN_CASE.exec(word) ?? NEGATED_PARTICIPLE.exec(word) ?? NEGATED_ACTION.exec(word))?.[1];
  return source !== undefined && isKnown(source);
}
