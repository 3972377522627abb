/*
 * Tells the user in a toast why a sheet has got another name than the one typed, or has kept its
 * old one. `finishRenaming` calls it after every attempt that reaches the name check, and it stays
 * silent if the name was accepted as typed.
 */
import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import type { UsableSheetName } from "@zorvy/sheet-operations";

const { t } = createMessages({
  unchanged: {
    ru: "Имя листа не изменилось",
    en: "The sheet has kept its name",
    tr: "Çalışma sayfasının adı değişmedi",
    kk: "Парақ атауы өзгерген жоқ",
  },
  renamed: {
    ru: "Лист переименован",
    en: "The sheet was renamed",
    tr: "Çalışma sayfası yeniden adlandırıldı",
    kk: "Парақ атауы өзгерді",
  },
  no_name: {
    ru: "Без имени лист остаться не может.",
    en: "A sheet can’t go without a name.",
    tr: "Bir çalışma sayfası adsız kalamaz.",
    kk: "Парақ атаусыз қала алмайды.",
  },
  restricted: {
    ru: "В имени листа не бывает символов \\ / ? * [ ] : и апострофа по краям, они убраны.",
    en: "The characters \\ / ? * [ ] : and apostrophes at the ends were left out, as no sheet name can have them.",
    tr: "Adlarda bulunamayan \\ / ? * [ ] : karakterleri ile baştaki ve sondaki kesme işaretleri çıkarıldı.",
    kk: "Парақ атауында \\ / ? * [ ] : таңбалары мен шетіндегі апостроф болмайды, олар алып тасталды.",
  },
  taken: {
    ru: "Имя «{name}» занято, поэтому к нему добавлен номер.",
    en: "The name “{name}” is taken, so it was given a number.",
    tr: "“{name}” adı kullanıldığından sonuna bir sayı eklendi.",
    kk: "«{name}» атауы бос емес, сондықтан оған нөмір қосылды.",
  },
});

/** Shows a notice why a sheet doesn't have the name that was typed. */
export function showRenamingNotice({ name, hasRestrictedSymbols, taken }: UsableSheetName, oldName: string): void {
  // Several reasons can apply at once: `/'c'` has restricted characters and is also taken. If only
  // restricted characters were typed, as in `?`, the name ends up empty, but that reason already
  // explains it, so `no_name` is left out.
  const reasons = [
    hasRestrictedSymbols && t("restricted"),
    !name && !hasRestrictedSymbols && t("no_name"),
    taken !== undefined && t("taken", { name: taken }),
  ].filter((reason) => typeof reason === "string");
  if (!reasons.length) return;
  // For sheet A, typing `A?` gives `A`, the old name, so the title says that nothing changed.
  // Typing `b` gives `b (2)` and the title for a renamed sheet.
  const title = t(!name || name === oldName ? "unchanged" : "renamed");
  toastStore.create({ id: "sheet-renamed", feedback: "info", title, children: reasons.join(" ") });
}
