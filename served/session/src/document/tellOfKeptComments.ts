import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  kept: {
    ru: "Ваш комментарий остался: на него ответил другой пользователь",
    en: "Your comment is still there: another user has answered it",
    tr: "Yorumunuz yerinde duruyor: başka bir kullanıcı onu yanıtladı",
    kk: "Пікіріңіз орнында қалды: оған басқа пайдаланушы жауап берді",
  },
});

/** From now on, tells the user why a comment stays that he has undone. Returns what ends that. */
export function tellOfKeptComments(manager: EventCommandManager): () => void {
  return manager.news.keptComment(() => {
    toastStore.create({ id: "kept-comment", feedback: "info", title: t("kept") });
  });
}
