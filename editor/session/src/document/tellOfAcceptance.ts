import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  accepted: {
    ru: "Другой пользователь принял исправления, которые вы отклонили",
    en: "Another user accepted changes that you rejected",
    tr: "Başka bir kullanıcı, reddettiğiniz değişiklikleri kabul etti",
    kk: "Басқа пайдаланушы сіз қабылдамаған түзетулерді қабылдады",
  },
});

/** Tells the user that tracked changes are accepted, though he has rejected them. */
export function tellOfAcceptance(): void {
  toastStore.create({ id: "accepted-changes", feedback: "warning", title: t("accepted"), timeout: Infinity });
}
