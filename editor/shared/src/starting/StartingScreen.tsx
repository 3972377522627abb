import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  opening: {
    ru: "Открываем документ…",
    en: "Opening the document…",
    tr: "Belge açılıyor…",
    kk: "Құжат ашылуда…",
  },
});

/** What a page shows as long as its document is on the way. */
export function StartingScreen() {
  return (
    <div className="zrv-starting-screen" role="status">
      <div className="zrv-starting-spinner" />
      <p>{t("opening")}</p>
    </div>
  );
}
