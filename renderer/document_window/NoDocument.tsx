import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  no_document: { ru: "Документ не открыт", en: "No document is open", tr: "Açık belge yok", kk: "Құжат ашылмаған" },
});

/** What the window shows while it has no document. */
export function NoDocument() {
  return (
    <main className="no-document">
      <h1>{t("no_document")}</h1>
    </main>
  );
}
