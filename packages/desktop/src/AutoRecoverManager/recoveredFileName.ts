import { createMessages } from "@zorvy/i18n";
import { splitExtension } from "@zorvy/utils";

const { t } = createMessages({
  recovered_suffix: { ru: "(восстановлено)", en: "(recovered)", tr: "(kurtarıldı)", kk: "(қалпына келтірілген)" },
});

/** Returns the name under which a document's recovery copy is shown. */
export function recoveredFileName(name: string): string {
  const { stem, ext } = splitExtension(name);
  const suffix = ` ${t("recovered_suffix")}`;
  return stem.endsWith(suffix) ? name : stem + suffix + ext;
}
