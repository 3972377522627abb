/*
 * Shows a warning when an undo or redo is held up by other users' changes, or has no visible
 * effect because they did the same. The two cases have separate toast ids, and the second toast
 * can be closed again from outside once it no longer applies.
 */
import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { describeEdit } from "../offline/describeEdit.ts";
import type { HeldStep } from "./SharedCommandManager.ts";

/**
 * `way` selects the wording inside each message: "undo" takes the first branch and any other value
 * the one for redoing. A translation has to keep both branches and their keys.
 */
const { t } = createMessages({
  title: {
    ru: "Изменение не удалось {way, select, undo {отменить} other {повторить}}",
    en: "The change couldn’t be {way, select, undo {undone} other {redone}}",
    tr: "Değişiklik {way, select, undo {geri alınamadı} other {yinelenemedi}}",
    kk: "Өзгерісті {way, select, undo {болдырмау} other {қайталау}} мүмкін болмады",
  },
  next: {
    ru: "Мешают изменения другого пользователя. {way, select, undo {При следующей отмене программа сначала попробует ещё раз, а если не получится, отменит более раннее изменение} other {При следующем повторе программа сначала попробует ещё раз, а если не получится, повторит более позднее изменение}}.",
    en: "Another user’s changes are in the way. {way, select, undo {When you undo again, this is tried first. If it still can’t be done, your change before it is undone} other {When you redo again, this is tried first. If it still can’t be done, your change after it is redone}}.",
    tr: "Başka bir kullanıcının değişiklikleri buna engel oluyor. {way, select, undo {Yeniden geri aldığınızda önce bu denenir; yine olmazsa bundan önceki değişikliğiniz geri alınır} other {Yeniden yinelediğinizde önce bu denenir; yine olmazsa bundan sonraki değişikliğiniz yinelenir}}.",
    kk: "Бұған басқа пайдаланушының өзгерістері кедергі келтіреді. {way, select, undo {Келесі рет болдырмаған кезде алдымен осы тағы байқап көріледі, ал сәтсіз болса, одан бұрынғы өзгерісіңіз болдырылмайды} other {Келесі рет қайталаған кезде алдымен осы тағы байқап көріледі, ал сәтсіз болса, одан кейінгі өзгерісіңіз қайталанады}}.",
  },
  doneTwice: {
    ru: "Другой пользователь сделал то же самое. Всё станет как прежде, когда и он отменит своё изменение.",
    en: "Another user did the same. All will be as before once they undo their change, too.",
    tr: "Başka bir kullanıcı da aynısını yaptı. O da değişikliğini geri aldığında her şey eskisi gibi olur.",
    kk: "Басқа пайдаланушы да дәл осыны жасады. Ол да өз өзгерісін болдырмағанда, бәрі бұрынғыдай болады.",
  },
});

/**
 * Shared by the function that opens this toast and the one that closes it; with different ids the
 * toast would stay open.
 */
const DONE_TWICE = "done-twice";

/**
 * Tells the user which step can't be undone or redone for now, and what he gets when he asks again. Or that he sees nothing of his undo, since
 * others have done the same.
 */
export function tellOfHeldStep({ way, edit, isDoneTwice }: HeldStep): void {
  // Names the edit itself where `describeEdit` has words for it, otherwise says in general that
  // the change couldn't be undone or redone.
  const title = describeEdit(edit) ?? t("title", { way });
  toastStore.create({
    id: isDoneTwice ? DONE_TWICE : "held-step",
    feedback: "warning",
    title,
    children: isDoneTwice ? t("doneTwice") : t("next", { way }),
  });
}

/** All is as before once others have undone theirs, too, which may be at the same moment. */
export function closeDoneTwice(): void {
  // A toast about a held step has another id and stays open.
  toastStore.close(DONE_TWICE);
}
