import { createMessages } from "@zorvy/i18n";
import "./marks.css";

const { t } = createMessages({
  page: {
    ru: "{pageNumber} из {total}",
    en: "{pageNumber} of {total}",
    tr: "{pageNumber} / {total}",
    kk: "{pageNumber} / {total}",
  },
});

/** Shows the number of the visible page above the document. */
export function PageNumberLabel({ pageNumber, total }: { pageNumber: number; total: number }) {
  return <span className="tessel-page-number">{t("page", { pageNumber, total })}</span>;
}
