/*
 * Draws the controls for the desktop application: environment, recovery copies, log, folders,
 * updates and resets. Two sources feed them: `devtoolsSettingsStore` has the settings, and a
 * `DesktopDiagnostics` has the log, the status and the result messages. The controls call methods
 * of these two and the observers redraw when the values change, so the components keep no state of
 * their own. The inner components assert that a snapshot exists, which holds because the outer one
 * draws them only then.
 */
import { Alert, Button, NumberField, Switch } from "@zorvy/design-system";
import type { DesktopStatus } from "@zorvy/desktop-ipc/devtools";
import { observer } from "@zorvy/signals/react";
import type { ReactNode } from "react";
import { devtoolsSettingsStore } from "../../settings/DevtoolsSettingsStore.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { FactList } from "../../values/FactList.tsx";
import type { DesktopDiagnostics } from "./DesktopDiagnostics.ts";
import { useDiagnostics } from "./useDiagnostics.ts";
import "./DesktopTools.css";

/**
 * The keys go to the main process as the folder to open, and the values are just button labels.
 * `Object.entries` widens the keys to `string`, hence the cast at the button.
 */
const FOLDERS = {
  settings: "Настройки",
  logs: "Логи приложения",
  "installation-logs": "Логи установки",
  updater: "Автообновления",
} as const;

/** Shows the application's settings, status and log. The log is read only while this is shown. */
export const DesktopTools = observer(() => {
  const diagnostics = useDiagnostics();
  const { snapshot, problem } = devtoolsSettingsStore;
  // Must stay ahead of the children, which read `snapshot!`, and after the hook, which React
  // requires to run on every render.
  if (!snapshot) return <p>Подключение к main…</p>;
  return (
    <div className="zrv-devtools-desktop">
      {problem && <Alert tone="danger" subtitle={problem} />}
      <Accounts />
      <RecoveryCopies />
      <Log diagnostics={diagnostics} />
      <Group title="Открыть папку">
        {Object.entries(FOLDERS).map(([kind, label]) => (
          <Button
            key={kind}
            isDisabled={diagnostics.isBusy}
            onClick={() => diagnostics.openDirectory(kind as keyof typeof FOLDERS)}
          >
            {label}
          </Button>
        ))}
        <Message text={diagnostics.directoryMessage} />
      </Group>
      <Maintenance diagnostics={diagnostics} />
      <Group title="Настройки">
        <Button onClick={() => devtoolsSettingsStore.reset()}>Сбросить все тестовые настройки</Button>
      </Group>
    </div>
  );
});

const Accounts = observer(() => {
  const { settings, activeAuthEnvironment: active, loadError } = devtoolsSettingsStore.snapshot!;
  // A saved choice wins over the environment in use. With `testing` active and `production`
  // chosen, the `production` button is pressed while the line below still says `testing`, as the
  // choice applies after a restart. Without an active environment both buttons are disabled.
  const chosen = settings.authEnvironment ?? active;
  return (
    <>
      <Group title="Авторизация">
        {(["testing", "production"] as const).map((value) => (
          <Button
            key={value}
            isPressed={chosen === value}
            isDisabled={!active || !!loadError}
            onClick={() => devtoolsSettingsStore.change({ kind: "authEnvironment", value })}
          >
            {value}
          </Button>
        ))}
      </Group>
      <Group title="Окружение">
        <FactList facts={{ Сейчас: active ?? "OAuth недоступен" }} />
        <p>Выбор применяется после штатного перезапуска приложения.</p>
      </Group>
    </>
  );
});

const RecoveryCopies = observer(() => {
  const { settings, loadError } = devtoolsSettingsStore.snapshot!;
  const { enabled, seconds } = settings.recoveryInterval;
  // Sends just the member that was changed, so the switch doesn't have to repeat the seconds, nor
  // the field the switch.
  const change = (value: { enabled: boolean } | { seconds: number }) =>
    void devtoolsSettingsStore.change({ kind: "recoveryInterval", value });
  // The number field is disabled while the test interval is off, but still shows the stored
  // seconds.
  return (
    <Group title="Резервные копии">
      <Switch
        label="Тестовый интервал"
        testId="desktop-test-interval"
        isSelected={enabled}
        isDisabled={!!loadError}
        onChange={(isOn) => change({ enabled: isOn })}
      />
      <ActionRow label="Интервал, секунд">
        <NumberField
          label="Интервал резервных копий, секунд"
          isLabelHidden
          testId="desktop-recovery-interval"
          min={1}
          max={2_147_483}
          decimals={0}
          value={seconds}
          isDisabled={!enabled || !!loadError}
          onChange={(number) => change({ seconds: number })}
        />
      </ActionRow>
      <p>
        Применяется ко всем открытым файлам сразу. Без тестового интервала — 10 минут. Копии создаются только при
        несохранённых изменениях.
      </p>
    </Group>
  );
});

const Log = observer(({ diagnostics }: { diagnostics: DesktopDiagnostics }) => {
  const { settings, loadError } = devtoolsSettingsStore.snapshot!;
  // An `error` means that reading has stopped, so the button to reconnect is shown only then. It
  // calls `open`, which reads the log from its beginning again.
  const { entries, dropped, error } = diagnostics;
  // `clear` and `open` are arrow functions in fields, so they keep `this` when passed as handlers.
  // `maintain` and `openDirectory` are ordinary methods and need the wrappers they have elsewhere.
  // The 500 in the text repeats `MAX_ENTRIES` of `DesktopDiagnostics` by hand, so the two must
  // change together.
  return (
    <Group title="Логи приложения">
      <Switch
        label="Включить запись логов"
        testId="desktop-record-logs"
        isSelected={settings.recordLogs}
        isDisabled={!!loadError}
        onChange={(value) => void devtoolsSettingsStore.change({ kind: "recordLogs", value })}
      />
      <Button onClick={diagnostics.clear}>Очистить</Button>
      {error && <Button onClick={diagnostics.open}>Повторить подключение</Button>}
      {error && <Alert tone="danger" subtitle={error} />}
      <p>
        Записи с запуска приложения; общий буфер main и renderer. В буфере: {entries.length}/500. Пропущено: {dropped}.
      </p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: It scrolls. */}
      <div className="zrv-devtools-log" role="log" aria-live="off" aria-label="Логи приложения" tabIndex={0}>
        {entries.length
          ? entries.map(({ sequence, timestamp, source, level, text }) => (
              <div key={sequence}>{`${timestamp} [${source}/${level}] ${text}`}</div>
            ))
          : "Записей пока нет."}
      </div>
    </Group>
  );
});

const Maintenance = observer(({ diagnostics }: { diagnostics: DesktopDiagnostics }) => {
  // `isBusy` is shared with the folder buttons: opening a folder disables the resets, and a reset
  // disables the folders. `maintenanceMessage` also reports a status that couldn't be loaded, not
  // just the result of a reset.
  const { status, isBusy, maintenanceMessage } = diagnostics;
  // Until the first status arrives, the groups for updates and the intro are left out, while the
  // resets below can already be used. A failed refresh keeps the last status on screen.
  // `introDismissed` has three cases, and `null` must be tested first, or an unreadable value
  // would be shown as not dismissed.
  return (
    <>
      <Group title="Состояние десктопа">
        <Button isDisabled={isBusy} onClick={diagnostics.loadStatus}>
          Обновить сведения
        </Button>
      </Group>
      {status && <Updates status={status} />}
      {status && (
        <Group title="Входная модалка">
          <Button isDisabled={isBusy} onClick={() => diagnostics.maintain("reset-intro")}>
            Сбросить просмотр
          </Button>
          <p>
            {status.introDismissed === null
              ? "Не удалось прочитать"
              : status.introDismissed
                ? "Просмотрена"
                : "Не просмотрена"}
            . Повторный показ — при следующем открытии хаба по обычным правилам входа.
          </p>
        </Group>
      )}
      <Group title="Сброс">
        <Button isDisabled={isBusy} onClick={() => diagnostics.maintain("reset-updater")}>
          Очистить автообновление и выйти
        </Button>
        <Button isDisabled={isBusy} onClick={() => diagnostics.maintain("reset-desktop")}>
          Сбросить десктоп и выйти
        </Button>
        <p>
          Очистка завершит приложение без сохранения открытых документов. Полный сброс удалит настройки, аккаунты и
          кэши. Файлы документов вне профиля останутся на месте.
        </p>
        <Message text={maintenanceMessage} />
      </Group>
    </>
  );
});

/** Shows the real status of updates, even during a simulation. */
function Updates({ status: { currentVersion, updater } }: { status: DesktopStatus }) {
  // `stopped` is tested before `enabled` in the text about checks, so updates that are enabled but
  // stopped are shown as stopped until the next launch.
  const { status, availableVersion, error, stopped, enabled, files, truncated } = updater;
  // Each cause gets a `FactList` of its own because they share one label, and an object can't hold
  // the same key twice. The values of the error's context are turned into strings, whatever their
  // type.
  return (
    <Group title="Автообновление">
      <FactList
        facts={{
          "Текущая версия": currentVersion,
          "Реальное состояние": status,
          "Версия обновления": availableVersion ?? "Нет данных",
        }}
      />
      {error && <Alert tone="danger" subtitle={error.description} />}
      {error && <FactList facts={{ "Код ошибки": error.code, Этап: error.phase }} />}
      {error?.causes.map((cause) => (
        <FactList key={cause} facts={{ Причина: cause }} />
      ))}
      {error && (
        <FactList
          facts={Object.fromEntries(Object.entries(error.context).map(([name, value]) => [name, `${value}`]))}
        />
      )}
      <p>
        {stopped
          ? "Проверки остановлены до следующего запуска."
          : enabled
            ? "Автообновление включено."
            : "Автообновление выключено в сборке."}
      </p>
      <p>Файлы хранилища обновлений (относительно userData/updater):</p>
      <div className="zrv-devtools-files">
        {files.length
          ? files.map(({ path, bytes, version }) => (
              <div key={path}>{`${path} — ${bytes} байт${version ? `, версия ${version}` : ""}`}</div>
            ))
          : "Файлов нет."}
      </div>
      {truncated && <p>Показана только часть файлов. Список ограничен.</p>}
    </Group>
  );
}

/**
 * The `legend` gives the `fieldset` its accessible name, so assistive technology can tell which
 * group a button belongs to.
 */
function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <fieldset>
      <legend>{title}</legend>
      {children}
    </fieldset>
  );
}

/**
 * For `undefined` or an empty string the expression returns the text itself, for which React draws
 * nothing. The callers can therefore pass a message that isn't set.
 */
const Message = ({ text }: { text: string | undefined }) => text && <p role="status">{text}</p>;
