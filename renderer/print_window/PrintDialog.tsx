/*
 * Lets the user set up a print job for one offer and reports the result through `onAnswer`: a
 * choice on submission, or `null` on Cancel or Escape. Most settings live in `choice`, but the
 * pages stay plain text until submission, when `parsePageRanges` turns them into ranges or an
 * error to show at the field. Two key listeners on the window work around the form. The first
 * swallows keys until the user has paused, and the second cancels on Escape.
 */
import { MAX_KEY_INTERVAL_MS } from "@zorvy/constants";
import { Button, layerStack, NumberField, RadioGroup, Select, TextField, Typography } from "@zorvy/design-system";
import { MAX_COPIES, type PrintChoice, type PrintOffer } from "@zorvy/desktop-ipc";
import { createMessages } from "@zorvy/i18n";
import { debounce } from "@zorvy/utils";
import { type FormEvent, useEffect, useRef, useState } from "react";
import { parsePageRanges } from "./parsePageRanges.ts";

/**
 * Some keys are looked up by value: the states of printers other than `ready`, the entries of
 * `SIDES` and the errors of `parsePageRanges`. Renaming one of these keys means changing the value
 * as well.
 */
const { t } = createMessages({
  title: { ru: "Печать: {name}", en: "Print: {name}", tr: "Yazdır: {name}", kk: "Басып шығару: {name}" },
  printer: { ru: "Принтер", en: "Printer", tr: "Yazıcı", kk: "Принтер" },
  paused: {
    ru: "{name} — приостановлен",
    en: "{name} — paused",
    tr: "{name} — duraklatıldı",
    kk: "{name} — кідіртілген",
  },
  refusing: {
    ru: "{name} — не принимает задания",
    en: "{name} — not accepting jobs",
    tr: "{name} — iş kabul etmiyor",
    kk: "{name} — тапсырма қабылдамайды",
  },
  copies: { ru: "Копии", en: "Copies", tr: "Kopya", kk: "Көшірмелер" },
  pages: { ru: "Страницы", en: "Pages", tr: "Sayfalar", kk: "Беттер" },
  all_pages: { ru: "Все ({count})", en: "All ({count})", tr: "Tümü ({count})", kk: "Барлығы ({count})" },
  example: { ru: "Например: 1-3, 7", en: "For example: 1-3, 7", tr: "Örneğin: 1-3, 7", kk: "Мысалы: 1-3, 7" },
  unreadable: {
    ru: "Укажите страницы так: 1-3, 7",
    en: "Enter the pages like this: 1-3, 7",
    tr: "Sayfaları şöyle yazın: 1-3, 7",
    kk: "Беттерді былай көрсетіңіз: 1-3, 7",
  },
  beyond: {
    ru: "Такой страницы нет: в документе {count, plural, one {# страница} few {# страницы} other {# страниц}}",
    en: "There is no such page: the document has {count, plural, one {# page} other {# pages}}",
    tr: "Böyle bir sayfa yok: belgede {count} sayfa var",
    kk: "Мұндай бет жоқ: құжатта {count} бет бар",
  },
  sides: { ru: "Стороны листа", en: "Sides", tr: "Yüzler", kk: "Парақ жақтары" },
  "one-sided": { ru: "На одной стороне", en: "One-sided", tr: "Tek yüz", kk: "Бір жағына" },
  "two-sided-long-edge": {
    ru: "На обеих, переплёт по длинному краю",
    en: "Two-sided, flip on the long edge",
    tr: "Çift yüz, uzun kenardan çevir",
    kk: "Екі жағына, ұзын жиегі бойынша",
  },
  "two-sided-short-edge": {
    ru: "На обеих, переплёт по короткому краю",
    en: "Two-sided, flip on the short edge",
    tr: "Çift yüz, kısa kenardan çevir",
    kk: "Екі жағына, қысқа жиегі бойынша",
  },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  print: { ru: "Печать", en: "Print", tr: "Yazdır", kk: "Басып шығару" },
});

const SIDES = ["one-sided", "two-sided-long-edge", "two-sided-short-edge"] as const;
/**
 * Unlike those of `SIDES`, the labels for these come with the offer, in `labels`, and not from the
 * messages above.
 */
const SIZINGS = ["actualSize", "shrinkToFit"] as const;

interface PrintDialogProps {
  offer: PrintOffer;
  /** Called with `null` if the user cancels. */
  onAnswer(choice: PrintChoice | null): void;
}

/** The dialog with the print settings. Enter prints the whole document once, on the default printer. */
export function PrintDialog({ offer: { title, printers, pageCount: count, labels }, onAnswer }: PrintDialogProps) {
  // `ranges` is left out because it is known only after parsing. The first printer is preselected,
  // so the offer must contain at least one.
  const [choice, setChoice] = useState<Omit<PrintChoice, "ranges">>({
    printer: printers[0]!.name,
    copies: 1,
    sides: "one-sided",
    sizing: "actualSize",
  });
  // Merges into the choice of the current render. A second call before the next render would undo
  // the first, so changes that belong together must go into one call.
  const change = (changes: Partial<PrintChoice>) => setChoice({ ...choice, ...changes });
  const [pages, setPages] = useState("");
  // Set by a failed submission and cleared by the next edit of the pages.
  const [complaint, setComplaint] = useState<string>();
  const pagesField = useRef<HTMLInputElement>(null);

  // Depends only on the title, so typing and other renders neither move the focus nor start
  // ignoring keys again.
  useEffect(() => {
    pagesField.current?.focus();
    // Ignores keys until there is a pause: a user who is typing in another window hasn't noticed the dialog, and Enter
    // would print.
    const ended = new AbortController();
    // Each call starts the wait again, so this runs only after a quiet interval. Aborting then
    // removes the listener below, and from there on keys reach the dialog.
    const begin = debounce(() => {
      ended.abort();
      // Tests wait for this title.
      document.title = t("title", { name: title });
    }, MAX_KEY_INTERVAL_MS);
    // Preventing the default keeps letters out of the field and Enter from submitting. Stopping
    // the event at once also hides it from the Escape listener, which the next effect adds to the
    // same target after this one. So Escape doesn't cancel during the wait either.
    const ignore = (event: KeyboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      begin();
    };
    addEventListener("keydown", ignore, { capture: true, signal: ended.signal });
    // The browser drops the keys before its first frame.
    requestAnimationFrame(() => requestAnimationFrame(() => begin()));
    // Aborting twice does no harm, so this needn't know whether the wait has already ended.
    return () => ended.abort();
  }, [title]);

  // Listens in the capture phase, so `takesEscape` is read before the elements in the page see the
  // key. If a list closed first, the same key press could cancel the whole dialog.
  useEffect(() => {
    // An open list handles Escape itself.
    const cancel = (event: KeyboardEvent) => event.key === "Escape" && !layerStack.takesEscape && onAnswer(null);
    addEventListener("keydown", cancel, { capture: true });
    // `capture` must match the call above, otherwise the listener would stay and call an old
    // `onAnswer`.
    return () => removeEventListener("keydown", cancel, { capture: true });
  }, [onAnswer]);

  const submit = (event: FormEvent) => {
    // Without this, the browser would submit the form itself and load the page again.
    event.preventDefault();
    // The text is checked only here, not while it is typed, when "1-3, " is still on its way to
    // "1-3, 7". In a document of nine pages, "2-3, 7" gives [2, 3] and [7, 7], an empty field
    // gives [1, 9], and "10-" is the error `beyond`.
    const ranges = parsePageRanges(pages, count);
    if (ranges.ok) return onAnswer({ ...choice, ranges: ranges.payload });
    // The error is itself the key of the message. Only `beyond` uses `count`.
    setComplaint(t(ranges.error, { count }));
    pagesField.current?.focus();
  };

  return (
    <form className="zrv-print-dialog" noValidate onSubmit={submit}>
      <div className="zrv-print-settings">
        <Select
          label={t("printer")}
          items={printers.map(({ name, state }) => ({
            itemKey: name,
            label: state === "ready" ? name : t(state, { name }),
          }))}
          selectedKey={choice.printer}
          popupWidth="fit"
          onChange={(printer) => change({ printer })}
        />
        <div className="zrv-print-row">
          <TextField
            ref={pagesField}
            label={t("pages")}
            placeholder={t("all_pages", { count })}
            description={t("example")}
            error={complaint}
            value={pages}
            onChange={(text) => {
              setPages(text);
              // The complaint was about the previous text. The new one isn't judged before the
              // next submission.
              setComplaint(undefined);
            }}
          />
          <NumberField
            label={t("copies")}
            width={96}
            min={1}
            max={MAX_COPIES}
            decimals={0}
            value={choice.copies}
            onChange={(copies) => change({ copies })}
          />
        </div>
        <Select
          label={t("sides")}
          items={SIDES.map((itemKey) => ({ itemKey, label: t(itemKey) }))}
          selectedKey={choice.sides}
          popupWidth="fit"
          onChange={(sides) => change({ sides })}
        />
        <div className="zrv-print-sizing">
          <RadioGroup
            label={labels.title}
            items={SIZINGS.map((itemKey) => ({ itemKey, label: labels[itemKey] }))}
            selectedKey={choice.sizing}
            onChange={(sizing) => change({ sizing })}
          />
          <Typography as="p" typography="body-sm-regular" color="secondary">
            {labels.notice}
          </Typography>
        </div>
      </div>
      <div className="zrv-print-buttons">
        <Button onClick={() => onAnswer(null)}>{t("cancel")}</Button>
        <Button type="submit" view="brand">
          {t("print")}
        </Button>
      </div>
    </form>
  );
}
