/*
 * Shows the saving status in the header. The status comes from `syncIndicator`; `LOOKS` gives its
 * icon and short text, and `explain` adds a longer text where one is needed.
 */
import { saveStateText, sessionMessages } from "@zorvy/editor-shared";
import { SaveStateIndicator } from "@zorvy/editor-shared/controls";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { syncIndicator } from "./SyncIndicator.ts";
import { SyncStatus } from "./SyncStatus.ts";

const { t } = createMessages({
  loading: { ru: "Загрузка…", en: "Loading…", tr: "Yükleniyor…", kk: "Жүктелуде…" },
  offline: { ru: "Нет сети", en: "Offline", tr: "Çevrimdışı", kk: "Желі жоқ" },
});

/**
 * Each row holds a status, an icon and a text. Saving after a time offline looks like any other
 * success and differs only in its explanation.
 */
const LOOKS = [
  [SyncStatus.LOADING, "refresh", t("loading")],
  [SyncStatus.SUCCESS, "check", saveStateText("saved")],
  [SyncStatus.SAVING, "refresh", saveStateText("saving")],
  [SyncStatus.ERROR, "danger", saveStateText("failed")],
  [SyncStatus.OFFLINE, "offline", t("offline")],
  [SyncStatus.SUCCESS_AFTER_OFFLINE, "check", saveStateText("saved")],
] as const;

/**
 * Both the status and `isReadonly` are read during rendering, so `observer` renders again when
 * either changes.
 */
export const SyncStatusView = observer(() => {
  const { status } = syncIndicator;
  return <SaveStateIndicator looks={LOOKS} state={status} explanation={explain(status)} />;
});

/**
 * Returns `undefined` for statuses that need no explanation, and for a draft, which has no status.
 */
function explain(status: SyncStatus | undefined): string | undefined {
  if (status === SyncStatus.ERROR) return sessionMessages.t("errorContent");
  if (status === SyncStatus.SUCCESS_AFTER_OFFLINE) return sessionMessages.t("saveSuccess");
  if (status !== SyncStatus.OFFLINE) return undefined;
  return sessionMessages.t(sessionAppStore.isReadonly ? "offlineEditForbidden" : "offlineWarningContent");
}
