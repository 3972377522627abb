import { createMessages } from "@zorvy/i18n";
import type { SessionUser } from "@zorvy/session-client";

const { t } = createMessages({
  guest_prefix: { ru: "Гость {name}", en: "Guest {name}", tr: "Konuk {name}", kk: "Қонақ {name}" },
});

/** The name under which a user is shown to others. */
export function displayNameOf({ anonymous, name }: SessionUser): string {
  return anonymous ? t("guest_prefix", { name: name ?? "" }).trim() : name || "UNKNOWN";
}
