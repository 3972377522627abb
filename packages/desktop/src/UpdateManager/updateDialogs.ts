/*
 * Builds the texts and buttons of the dialogs about updates that can't go on without the user.
 * `diagnosticDialog` covers an installation that failed, through lack of space or with a repair
 * needed, and `authorizationDialog` covers a system that doesn't permit installing. Both only
 * return a description of the dialog, so showing it and reacting to the buttons is up to the
 * caller. All wording comes from the table of messages, which the functions read through `t`.
 */
import { createMessages } from "@zorvy/i18n";
import { type DialogEntry, formatBytes } from "@zorvy/utils";
import type { UpdateDiagnostic } from "./scenarios/RecoveredState.ts";
import type { AuthorizationKind } from "./UpdateAdapters.ts";

/**
 * The names in braces must match the fields passed to `t` below, in every language: a renamed
 * `required` or `volume` has to change in all four texts and in `details`. The `volume_` entries
 * are inserted into other messages after a colon, which is why they begin with a small letter.
 * Their keys are put together at run time, so a search for a full key such as `volume_cache` finds
 * no use of it.
 */
const { t } = createMessages({
  update_disk_space_title: {
    ru: "Для обновления не хватает места",
    en: "There isn’t enough disk space for the update",
    tr: "Güncelleme için yeterli alan yok",
    kk: "Жаңартуға орын жетпейді",
  },
  update_disk_space_retry: {
    ru: "Нужно {required}, а свободно {available}. Освободите место на диске, и обновление можно будет установить снова. Место: {volume}, шаг: {phase}",
    en: "It needs {required}, but only {available} is free. Free up some disk space, then install the update again. Location: {volume}, step: {phase}.",
    tr: "{required} gerekiyor, ancak yalnızca {available} boş. Diskte yer açın, ardından güncelleme yeniden yüklenebilir. Yer: {volume}, adım: {phase}",
    kk: "{required} керек, ал бос орын {available}. Дискіден орын босатсаңыз, жаңартуды қайта орнатуға болады. Орны: {volume}, қадам: {phase}",
  },
  update_disk_space_manual_recovery: {
    ru: "Нужно {required}, а свободно {available}. Освободите место на диске и установите приложение заново. Место: {volume}, шаг: {phase}",
    en: "It needs {required}, but only {available} is free. Free up some disk space and reinstall the application. Location: {volume}, step: {phase}.",
    tr: "{required} gerekiyor, ancak yalnızca {available} boş. Diskte yer açın ve uygulamayı yeniden yükleyin. Yer: {volume}, adım: {phase}",
    kk: "{required} керек, ал бос орын {available}. Дискіден орын босатып, қолданбаны қайта орнатыңыз. Орны: {volume}, қадам: {phase}",
  },
  volume_cache: {
    ru: "загрузки обновлений",
    en: "downloaded updates",
    tr: "indirilen güncellemeler",
    kk: "жүктелген жаңартулар",
  },
  volume_staging: { ru: "временные файлы", en: "temporary files", tr: "geçici dosyalar", kk: "уақытша файлдар" },
  volume_destination: { ru: "приложение", en: "the application", tr: "uygulama", kk: "қолданба" },
  update_repair_title: {
    ru: "Обновление не завершилось",
    en: "The update wasn’t completed",
    tr: "Güncelleme tamamlanmadı",
    kk: "Жаңарту аяқталмады",
  },
  update_repair_description: {
    ru: "Часть приложения могла остаться от старой версии. Чтобы оно работало надёжно, установите его заново. Шаг: {phase}",
    en: "Some parts of the application may still be from the old version. Reinstall it so that it works reliably. Step: {phase}.",
    tr: "Uygulamanın bazı bölümleri eski sürümden kalmış olabilir. Güvenilir çalışması için yeniden yükleyin. Adım: {phase}",
    kk: "Қолданбаның бір бөлігі ескі нұсқадан қалуы мүмкін. Сенімді жұмыс істеуі үшін оны қайта орнатыңыз. Қадам: {phase}",
  },
  update_authorization_title: {
    ru: "Не получится установить обновление",
    en: "The update can’t be installed",
    tr: "Güncelleme yüklenemiyor",
    kk: "Жаңартуды орнату мүмкін емес",
  },
  update_authorization_approval_title: {
    ru: "Разрешите устанавливать обновления",
    en: "Allow updates to be installed",
    tr: "Güncellemelerin yüklenmesine izin verin",
    kk: "Жаңартуларды орнатуға рұқсат беріңіз",
  },
  update_authorization_approval_required: {
    ru: "Это делается один раз, в настройках системы",
    en: "You only need to do this once, in the system settings.",
    tr: "Bu, sistem ayarlarında bir kez yapılır",
    kk: "Бұл жүйе баптауларында бір рет жасалады",
  },
  update_authorization_bootstrap_required: {
    ru: "Установите приложение заново, и следующие обновления будут устанавливаться сами",
    en: "Reinstall the application. Later updates will then be installed automatically.",
    tr: "Uygulamayı yeniden yükleyin, sonraki güncellemeler kendiliğinden gelecek",
    kk: "Қолданбаны қайта орнатыңыз, келесі жаңартулар өздері келеді",
  },
  update_authorization_unsupported: {
    ru: "Эта версия системы не поддерживает обновления из приложения",
    en: "This version of the system doesn’t support updates from within the application.",
    tr: "Sistemin bu sürümü uygulama içinden güncellemeyi desteklemiyor",
    kk: "Жүйенің бұл нұсқасы қолданба ішінен жаңартуды қолдамайды",
  },
  update_authorization_unavailable: {
    ru: "Система не ответила. Попробуйте ещё раз",
    en: "The system didn’t respond. Please try again.",
    tr: "Sistem yanıt vermedi. Yeniden deneyin",
    kk: "Жүйе жауап бермеді. Қайталап көріңіз",
  },
  update_authorization_open_settings: {
    ru: "Открыть настройки",
    en: "Open settings",
    tr: "Ayarları aç",
    kk: "Баптауларды ашу",
  },
  update_authorization_later: { ru: "Позже", en: "Later", tr: "Daha sonra", kk: "Кейінірек" },
});

/** Returns the dialog with the steps that a failed installation requires of the user. */
export function diagnosticDialog(diagnostic: UpdateDiagnostic): DialogEntry {
  // Both kinds of diagnostic have a phase. It is inserted into the text as it is, without a
  // translation.
  const { phase } = diagnostic;
  // Handled first, because this kind needs no sizes or volume. After this return, the type is
  // narrowed to the diagnostic about disk space, whose fields are read below.
  if (diagnostic.kind === "repairRequired") {
    return {
      severity: "ERROR",
      title: t("update_repair_title"),
      description: t("update_repair_description", { phase }),
    };
  }
  const { action, requiredBytes, availableBytes } = diagnostic;
  // The volume "staging" gives the key `volume_staging`, so the English text ends in "Location:
  // temporary files, step: …". A new kind of volume therefore needs an entry of its own in the
  // messages.
  const volume = t(`volume_${diagnostic.volume}`);
  // Both descriptions get the same values, so either text can use any of the four.
  const details = { volume, phase, required: formatBytes(requiredBytes), available: formatBytes(availableBytes) };
  const title = t("update_disk_space_title");
  // The action decides how serious the problem is. With "retryUpdate", freeing up space is enough
  // and the update can be installed again, hence a warning. Any other action means that the
  // application must be reinstalled as well, hence an error.
  return action === "retryUpdate"
    ? { severity: "WARNING", title, description: t("update_disk_space_retry", details) }
    : { severity: "ERROR", title, description: t("update_disk_space_manual_recovery", details) };
}

/** Explains why the system doesn't let the updater install. The button that opens the settings has the role "PLAIN". */
export function authorizationDialog(kind: Exclude<AuthorizationKind, "enabled">): DialogEntry {
  // The only kind that the user can resolve in the system settings, so it alone gets its own title
  // and buttons. Returning here also removes it from the type of `kind`, so `descriptions` needs
  // no entry for it.
  if (kind === "approvalRequired") {
    return {
      severity: "WARNING",
      title: t("update_authorization_approval_title"),
      description: t("update_authorization_approval_required"),
      buttons: [
        { role: "PLAIN", text: t("update_authorization_open_settings") },
        { role: "CANCEL", text: t("update_authorization_later") },
      ],
    };
  }
  // Has one entry for each remaining kind. If `AuthorizationKind` gets another member, it needs a
  // text here or a case of its own above, as the lookup below has no fallback.
  const descriptions = {
    bootstrapRequired: t("update_authorization_bootstrap_required"),
    unsupported: t("update_authorization_unsupported"),
    unavailable: t("update_authorization_unavailable"),
  };
  // "unavailable" means that the system gave no answer, so it is shown as an error and the text
  // suggests another try. The other two, "bootstrapRequired" and "unsupported", are known
  // conditions that trying again wouldn't change, and are shown as warnings.
  const severity = kind === "unavailable" ? "ERROR" : "WARNING";
  return { severity, title: t("update_authorization_title"), description: descriptions[kind] };
}
