/*
 * Shows the current page and the page count, and follows changes in the document view.
 */
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { documentView } from "../view/DocumentView.ts";

const { t } = createMessages({
  page: {
    ru: "Страница {page} из {count}",
    en: "Page {page} of {count}",
    tr: "Sayfa {page} / {count}",
    kk: "Бет {page} / {count}",
  },
});

/** The current page and the number of pages. */
export const PageNumber = observer(() => {
  const { pages } = documentView;
  const count = pages?.column.pages.length;
  // `activePage` starts at 0, hence the 1 added. Without pages, the text is empty.
  return <span data-testid="page-number">{count ? t("page", { page: pages.activePage + 1, count }) : ""}</span>;
});
