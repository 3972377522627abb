import { createMessages } from "@zorvy/i18n";
import { splitExtension } from "@zorvy/utils";

const { t } = createMessages({
  recovered_suffix: { ru: "(восстановлено)", en: "(recovered)", tr: "(kurtarıldı)", kk: "(қалпына келтірілген)" },
});

/** The name under which the user sees the recovery copy of a document. */
export function recoveredFileName(name: string): string {
  const { stem, ext } = splitExtension(name);
  const suffix = ` ${t("recovered_suffix")}`;
  return stem.endsWith(suffix) ? name : stem + suffix + ext;
}
