/*
 * Tests the spelling check from finding words in a document to correcting, ignoring and reviewing
 * errors. The engine runs in the test's own thread instead of a worker, with tiny dictionaries, so
 * nearly any word counts as misspelt unless it is listed below. Most tests open a document, scan
 * its paragraphs with the shared `checker` and compare the misspelt words in text order.
 */
import { type Locale, setLocale } from "@zorvy/i18n";
import type { ParagraphNode } from "@zorvy/zizove";
import { expect, onTestFinished, test, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { plainTextsOfDocument } from "../positions/PlainText.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { p, run } from "../testing/xml.ts";
import { insertBreak, typeText } from "../typing/typeText.ts";
import { checkableWordsOf } from "./checkableWordsOf.ts";
import { HunspellEngine } from "./engine/HunspellEngine.ts";
import { languageSources } from "./engine/languageSources.ts";
import { SpellcheckController, SpellerStatus } from "./engine/SpellcheckController.ts";
import { SpellcheckLanguage } from "./engine/SpellcheckEngine.ts";
import { spellcheckControllerRegistry } from "./SpellcheckControllerRegistry.ts";
import { SpellingReview } from "./SpellingReview.ts";
import { correctSpelling, ignoreSpelling, isSpellingErrorCurrent } from "./spellingCommands.ts";
import { errorAtSelection } from "./spellingErrors.ts";

// The real engine already has the methods of a client except `stop`. That can be empty, because
// the controller drops a stopped engine and gets a new instance here on the next start.
vi.mock("./engine/startEngine.ts", () => ({ startEngine: () => Object.assign(new HunspellEngine(), { stop() {} }) }));
vi.mock("./engine/languageSources.ts", () => {
  // `fetch` reads `data:` URLs as well, so the engine loads these texts in the same way as files.
  const file = (text: string) => `data:,${encodeURIComponent(text)}`;
  // The first line of a `.dic` file is its number of words. The `.aff` file only sets the encoding
  // and has no affix rules, so other forms of the listed words aren't derived from it.
  const sourcesOf = (...words: string[]) => ({
    aff: file("SET UTF-8"),
    dic: file([words.length, ...words].join("\n")),
  });
  return {
    languageSources: () => ({
      en: sourcesOf("one", "two", "receive", "color"),
      "en-gb": sourcesOf("one", "two", "colour"),
      ru: sourcesOf("привет", "Иванов", "поставленного"),
    }),
  };
});

const checker = spellcheckControllerRegistry.instantiate();
const textsOf = (editor: TestEditor) => [...plainTextsOfDocument(editor.document)];
const paragraphsOf = (editor: TestEditor): ParagraphNode[] => textsOf(editor).map(({ paragraph }) => paragraph);
const errorsOf = async (editor: TestEditor) => (await checker.scan(paragraphsOf(editor))).spellingErrors;
const misspeltIn = async (editor: TestEditor) => (await errorsOf(editor)).map(({ entry }) => entry.word);
const lang = (tag: string) => `<w:lang w:val="${tag}"/>`;

// Expected words are written as language and form. "Аснова" shows the role of context: it looks
// like a surname, but is checked at the start of the text, where any word has a capital, and
// skipped at the end, in mid-sentence. "Щербаков" also begins a sentence, but an initial follows.
// "превед." is too long for an abbreviation, and "нет." is followed by a capital, so both are
// checked.
test.each([
  ["words of both languages", run("«Кто-то» don’t, PDF-файл за́мок"), "ru:Кто-то en:don't ru:файл ru:замок"],
  [
    "a word in several runs that contains a letter of the other alphabet",
    run("дo") + run("говор", "<w:b/>"),
    "ru:дoговор",
  ],
  ["no words with digits, initials or short abbreviations", run("5-й abc1 snake_case А.С. ООО ДОГОВОР"), "ru:ДОГОВОР"],
  [
    "no surnames, but words that only begin a sentence",
    run("Аснова мира. От Лебедевой и Зуева-Ким. Щербаков, И. Плетнёву Аснова"),
    "ru:Аснова ru:мира ru:От ru:Зуева-Ким",
  ],
  [
    "no abbreviations",
    run("с изм. от 5 мая, 7 эт. Изм. дер. Ивановка превед. нет. Эт"),
    "ru:от ru:мая ru:Ивановка ru:превед ru:нет ru:Эт",
  ],
  ["no words of other alphabets", run("қазақ güzel λόγος"), ""],
  ["no addresses", run("http://a/bc me@mail example.com C:\\dir сайт.рф конец.Начало"), "ru:конец ru:Начало"],
  ["no text that is excluded from checking", run("nope", "<w:noProof/>"), ""],
  ["no text in other languages", run("bir раз ", lang("tr-TR")) + run("екеу two ", lang("kk-KZ")), "ru:раз en:two"],
  ["text with an invalid language code", run("one", lang("x_")), "en:one"],
])("the words to check are found: %s", async (_, runs, expected) => {
  const words = checkableWordsOf(textsOf(await openEditor(p(runs)))[0]!);
  expect(words.map(({ lang, form }) => `${lang}:${form}`).join(" ")).toBe(expected);
});

test("British and American English have different dictionaries, also within one text", async () => {
  const text = "colour color ";
  const editor = await openEditor(p(run(text, lang("en-GB")) + run(text, lang("en-US"))));
  // The British run reports "color" and the American one "colour", because each dictionary lists
  // only its own spelling.
  expect(await misspeltIn(editor)).toEqual(["color", "colour"]);
});

// A word in the other alphabet than the marked language is checked, unless the language of the
// locale could explain it: with "tr", "bir" in text marked as Russian is skipped, and with "kk",
// "раз" in text marked as English.
test.each<[Locale, string, string]>([
  ["tr", "ru-RU", "ru:раз"],
  ["tr", "en-US", "en:bir ru:раз"],
  ["kk", "en-US", "en:bir"],
  ["kk", "ru-RU", "en:bir ru:раз"],
  ["ru", "tr-TR", "ru:раз"],
])("with the locale %s, text marked as %s has these words to check: %s", async (locale, mark, expected) => {
  setLocale(locale);
  // The locale is shared by the tests, so it is reset even if this one fails.
  onTestFinished(() => setLocale("ru"));
  const words = checkableWordsOf(textsOf(await openEditor(p(run("bir раз", lang(mark)))))[0]!);
  expect(words.map(({ lang, form }) => `${lang}:${form}`).join(" ")).toBe(expected);
});

test("text has the language of its styles if its run only defines that of other scripts", async () => {
  const defaults = `<w:rPrDefault><w:rPr>${lang("pl-PL")}</w:rPr></w:rPrDefault>`;
  const styles = `<w:styles><w:docDefaults>${defaults}</w:docDefaults></w:styles>`;
  // "dwa" has only an East Asian language of its own, so the Polish default applies and it isn't
  // checked.
  const editor = await openEditor(p(run("dwa ", '<w:lang w:eastAsia="ru-RU"/>') + run("two", lang("en-US"))), {
    styles,
  });
  expect(checkableWordsOf(textsOf(editor)[0]!).map(({ form }) => form)).toEqual(["two"]);
});

test("a failed load rejects all pending calls, and the next call loads again", async () => {
  const sources = vi.fn(languageSources);
  // Only the first load gets empty files, which the engine rejects. Later calls fall back to the
  // real function.
  sources.mockReturnValueOnce({ ...languageSources(), en: { aff: "data:,", dic: "data:," } });
  const speller = new SpellcheckController(sources);
  const initTwice = async () => {
    // The first call sets the status to loading before it waits, so the second one takes the other
    // path and waits for `READY`. The failure has to reject both.
    const calls = [speller.init(SpellcheckLanguage.English), speller.init(SpellcheckLanguage.English)];
    return [...(await Promise.allSettled(calls)).map(({ status }) => status), speller.status];
  };
  speller.addWord("zorvy");
  expect(await initTwice()).toEqual(["rejected", "rejected", SpellerStatus.NOT_LOADED]);
  expect(await initTwice()).toEqual(["fulfilled", "fulfilled", SpellerStatus.READY]);
  // The word was added before any engine existed, and has survived the failed load.
  expect(await speller.spell(["One", "Zorvy", "onne"], { lang: SpellcheckLanguage.English })).toEqual(["onne"]);
});

test("an unused engine is stopped, and the next call starts one with the same added words", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const speller = new SpellcheckController(languageSources);
  const lang = SpellcheckLanguage.English;
  speller.addWord("zorvy");
  // The first engine is stopped after 3 seconds of idle time, so one minute is enough. The
  // restarted one is kept for 120 seconds, which takes the three minutes.
  for (const minutes of [1, 3]) {
    await speller.init(lang);
    expect(await speller.spell(["one", "zorvy", "onne"], { lang })).toEqual(["onne"]);
    expect(speller.status).toBe(SpellerStatus.READY);
    vi.advanceTimersByTime(minutes * 60_000);
    expect(speller.status).toBe(SpellerStatus.NOT_LOADED);
  }
});

test("regular forms of words in the dictionary are accepted", async () => {
  const editor = await openEditor(p("Иванову непоставленного Непоставленного неиванов Петрову неприветного"));
  // "Иванову" leads to "Иванов", and "непоставленного" to "поставленного". "Петрову" isn't in the
  // dictionary, but passes as a surname. "неприветного" has neither ending that allows removing
  // "не", although "привет" is known.
  expect(await misspeltIn(editor)).toEqual(["неиванов", "неприветного"]);
});

test("marking errors doesn't change the document, marks are updated after edits, and an error whose word was edited can't be corrected", async () => {
  const editor = await openEditor(p(run("превет one rec") + run("ieve", "<w:b/>")));
  const { state } = editor;
  const [first, second] = await errorsOf(editor);
  // The second error spans two runs, hence two nodes. The unchanged state shows that marking isn't
  // an edit.
  expect([first!.entry.word, second!.nodes.size, editor.state]).toEqual(["превет", 2, state]);

  editor.select("ieve|");
  typeText(" two");
  editor.select("пре|вет");
  expect(checker.markKnown(paragraphsOf(editor)[0]!).errors).toHaveLength(2);
  // The error is still the same object after the text behind it was edited.
  expect(errorAtSelection()).toBe(first);

  editor.select("rec|ieve");
  insertBreak();
  expect(isSpellingErrorCurrent(second!.entry)).toBe(false);
  // The break has split the word, so this does nothing, as the text below shows.
  correctSpelling(second!.entry, "receive");
  expect(await misspeltIn(editor)).toEqual(["превет", "rec", "ieve"]);
  expect([editor.plainText, second!.nodes.size]).toEqual(["превет one rec↵ieve two¶", 0]);
});

test("a word is ignored in one place until that is undone or the word is edited, also after reopening", async () => {
  // The word occurs twice, to show that ignoring applies to a place and not to the word.
  const editor = await openEditor(p("one twoo twoo"));
  const [first] = await errorsOf(editor);
  editor.run(() => ignoreSpelling(first!.entry));
  expect(await misspeltIn(editor)).toEqual(["twoo"]);
  commandManager.undo();
  expect(await misspeltIn(editor)).toEqual(["twoo", "twoo"]);
  commandManager.redo();

  const reopened = new TestEditor(editor.save());
  expect(await misspeltIn(reopened)).toEqual(["twoo"]);
  reopened.select("one tw|oo");
  typeText("w");
  // The edited word no longer matches the ignored one, so it is reported again.
  expect(await misspeltIn(reopened)).toEqual(["twwoo", "twoo"]);
});

test("the spelling check goes through the document once, and accepts an added word everywhere", async () => {
  const editor = await openEditor(p("kwe onne") + p("one").repeat(40) + p("twoo kwe abc"));
  // The review starts with the first error in the caret's paragraph, even before the caret, and
  // later goes on from the top of the document.
  editor.select("kwe a|bc");
  const walk = new SpellingReview();
  const comesTo = (word: string) =>
    vi.waitFor(() => expect([walk.state, walk.error?.entry.word]).toEqual(["found", word]));
  await comesTo("twoo");
  // The replacement isn't reviewed again: the next stop is "kwe", and both new words remain
  // misspelt at the end.
  walk.correction = "still wrong";
  walk.correct();
  await comesTo("kwe");
  walk.addToDictionary();
  await comesTo("abc");
  walk.ignore();
  // "kwe" in the first paragraph is passed over, since it was added to the dictionary meanwhile.
  await comesTo("onne");
  // The suggestion arrives some time after the error is found.
  await vi.waitFor(() => expect(walk.correction).toBe("one"));
  walk.correct();
  await vi.waitFor(() => expect(walk.state).toBe("done"));
  walk.end();
  expect(await misspeltIn(editor)).toEqual(["still", "wrong"]);
});

test("typing after closing the spelling check continues after the word that it last showed", async () => {
  const editor = await openEditor(p("one twoo one"));
  const walk = new SpellingReview();
  await vi.waitFor(() => expect(walk.state).toBe("found"));
  walk.end();
  // The caret is behind "twoo" now, so the letter extends that word.
  typeText("s");
  expect(await misspeltIn(editor)).toEqual(["twoos"]);
});

// Russian text marked as English has a dictionary, so it isn't foreign. Neither are words excluded
// from checking, nor digits and signs in a Turkish run.
test.each([
  [run("one", lang("en-US")) + run("раз", lang("en-US")), false],
  [run("bir", lang("tr-TR")), true],
  [run("1 bir", `${lang("tr-TR")}<w:noProof/>`) + run("1 +", lang("tr-TR")), false],
  [run("one", lang("en-US")) + run("бір", lang("kk-KZ")), true],
])("the spelling check detects words without a dictionary: case %#", async (runs, expected) => {
  await openEditor(p(runs));
  const walk = new SpellingReview();
  await vi.waitFor(() => expect(walk.state).not.toBe("searching"));
  walk.end();
  expect(walk.hasForeignWords).toBe(expected);
});
