import { Icon, type IconName, Tooltip } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { documentHost, type SaveState } from "../host/DocumentHost.ts";

const { t } = createMessages({
  saved: { ru: "Сохранено", en: "Saved", tr: "Kaydedildi", kk: "Сақталды" },
  changed: { ru: "Изменено", en: "Changed", tr: "Değiştirildi", kk: "Өзгертілді" },
  saving: { ru: "Сохранение…", en: "Saving…", tr: "Kaydediliyor…", kk: "Сақталуда…" },
  failed: { ru: "Не сохранено", en: "Not saved", tr: "Kaydedilmedi", kk: "Сақталмады" },
});

const LOOKS: readonly [SaveState, IconName][] = [
  ["saved", "check"],
  ["changed", "edit"],
  ["saving", "refresh"],
  ["failed", "danger"],
];

/** Says whether the file has what the user sees. */
export const SaveStateView = observer(() => {
  const { saveState } = documentHost;
  return (
    <Tooltip content={saveState && t(saveState)}>
      <div className="zrv-save-state" role="status" data-testid="save-state" data-state={saveState}>
        {LOOKS.map(([state, icon]) => (
          <span key={state} aria-hidden={state !== saveState}>
            <Icon name={icon} size="xs" />
            <span>{t(state)}</span>
          </span>
        ))}
      </div>
    </Tooltip>
  );
});
