import type { EventCommandManager, Overruling } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { PlacesNotice } from "./PlacesNotice.ts";

const { t } = createMessages({
  accepted: {
    ru: "Другой пользователь принял исправления, которые вы отклонили",
    en: "Another user accepted changes that you rejected",
    tr: "Başka bir kullanıcı, reddettiğiniz değişiklikleri kabul etti",
    kk: "Басқа пайдаланушы сіз қабылдамаған түзетулерді қабылдады",
  },
});

/** From now on, tells the user that tracked changes are accepted, though he has rejected them. Returns what ends that. */
export function tellOfAcceptance(manager: EventCommandManager): () => void {
  const notice = new PlacesNotice<Overruling>(manager, {
    id: "accepted-changes",
    describe: () => ({ title: t("accepted") }),
    holds: ({ isSettled }) => !isSettled,
  });
  const unsubscribe = [manager.news.overruled((overruling) => notice.tell([overruling])), notice.follow()];
  return () => {
    for (const stop of unsubscribe) stop();
  };
}
