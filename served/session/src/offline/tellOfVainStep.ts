/*
 * Shows a notice when an undo or redo had no visible effect because of another user's edits. The
 * direction selects the wording through the `select` forms of the messages, and the command
 * history decides whether to invite the user to press again.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { CommandHistory } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";

/**
 * A `way` of “undo” takes the first form, and “redo” falls under `other`: “Redo changed nothing:
 * …”.
 */
const { t } = createMessages({
  title: {
    ru: "{way, select, undo {Отмена ничего не изменила} other {Повтор ничего не изменил}}: это место правил и другой пользователь",
    en: "{way, select, undo {Undo} other {Redo}} changed nothing: another user has edited this place, too",
    tr: "{way, select, undo {Geri alma} other {Yineleme}} hiçbir şeyi değiştirmedi: burayı başka bir kullanıcı da düzenledi",
    kk: "{way, select, undo {Болдырмау} other {Қайталау}} ештеңені өзгертпеді: бұл жерді басқа пайдаланушы да өңдеді",
  },
  next: {
    ru: "Чтобы {way, select, undo {отменить предыдущее} other {повторить следующее}} изменение, нажмите ещё раз.",
    en: "Press again to {way, select, undo {undo your previous} other {redo your next}} change.",
    tr: "{way, select, undo {Önceki değişikliğinizi geri almak} other {Sonraki değişikliğinizi yinelemek}} için yeniden basın.",
    kk: "{way, select, undo {Алдыңғы өзгерісіңізді болдырмау} other {Келесі өзгерісіңізді қайталау}} үшін қайта басыңыз.",
  },
});

/** Tells the user why he sees nothing of his undo or redo, and that he gets his next step if he asks again. */
export function tellOfVainStep(way: "undo" | "redo", { canUndo, canRedo }: CommandHistory): void {
  const isMoreLeft = way === "undo" ? canUndo : canRedo;
  // After the last step there is nothing to press again for, so the notice has only its title.
  const children = isMoreLeft ? t("next", { way }) : undefined;
  // Undo and redo notices share this id.
  toastStore.create({ id: "vain-step", feedback: "info", title: t("title", { way }), children });
}
