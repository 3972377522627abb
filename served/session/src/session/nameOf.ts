import { createMessages } from "@zorvy/i18n";
import type { SessionUser } from "@zorvy/session-client";

const { t } = createMessages({
  guest_prefix: { ru: "Гость {name}", en: "Guest {name}", tr: "Konuk {name}", kk: "Қонақ {name}" },
});

/** What a user is called wherever people are shown. */
export function nameOf({ anonymous, name }: SessionUser): string {
  return anonymous ? t("guest_prefix", { name: name ?? "" }).trim() : name || "UNKNOWN";
}
