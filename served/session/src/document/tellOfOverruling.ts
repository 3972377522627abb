/*
 * Keeps three notices, one for each reason why a user's decision on tracked changes didn't last.
 * News of an overruling goes to all three at once, without a delay, and the condition of each
 * notice picks out what concerns it. The notices then follow the document on their own, until the
 * returned function stops them together with the news.
 */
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
  written: {
    ru: "Отклонённый вами текст остался: его ещё писал другой пользователь",
    en: "The text you rejected is still there: another user was still writing it",
    tr: "Reddettiğiniz metin yerinde duruyor: başka bir kullanıcı onu hâlâ yazıyordu",
    kk: "Сіз қабылдамаған мәтін орнында қалды: оны басқа пайдаланушы әлі жазып жатқан еді",
  },
  withdrawn: {
    ru: "Другой пользователь отменил исправления, которые вы приняли",
    en: "Another user has undone changes that you accepted",
    tr: "Başka bir kullanıcı, kabul ettiğiniz değişiklikleri geri aldı",
    kk: "Басқа пайдаланушы сіз қабылдаған түзетулерді болдырмады",
  },
});

/** From now on, tells the user why tracked changes are there, though he has rejected them, or gone, though he has accepted them. Returns what ends that. */
export function tellOfOverruling(manager: EventCommandManager): () => void {
  const notices = (["accepted", "written", "withdrawn"] as const).map(
    (reason) =>
      new PlacesNotice<Overruling>(manager, {
        id: `${reason}-changes`,
        describe: () => ({ title: t(reason) }),
        // The reason selects the notice and isSettled ends it: an overruling with the reason
        // "written" holds for the second notice alone, and for none once it is settled.
        holds: (overruling) => overruling.reason === reason && !overruling.isSettled,
      }),
  );
  const tell = (overruling: Overruling) => {
    for (const notice of notices) notice.tell([overruling]);
  };
  const unsubscribe = [manager.news.overruled(tell), ...notices.map((notice) => notice.follow())];
  return () => {
    for (const stop of unsubscribe) stop();
  };
}
