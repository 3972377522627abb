import type { Answer } from "@zorvy/desktop-ipc";
import type { CapturedLogEntry, DesktopStatus, DevtoolsChannels, Diagnostics } from "@zorvy/desktop-ipc/devtools";
import { action, Initable, observable } from "@zorvy/signals";
import { err, type Failure, isEqual, sleep } from "@zorvy/utils";

const READ_EVERY_MS = 250;
const MAX_ENTRIES = 500;

/** The error of an answer when the main process can't be reached. */
const CONNECTION_LOST = Symbol("lost");

type RequestOf<Name extends keyof DevtoolsChannels> = NonNullable<Parameters<DevtoolsChannels[Name]["ask"]>[0]>;

/** The main process's log, which all windows share, and the status and reset of its files. */
export class DesktopDiagnostics extends Initable {
  @observable.ref accessor entries: readonly CapturedLogEntry[] = [];
  /** The number of lines that were dropped before they could be read. */
  @observable.ref accessor dropped = 0;
  /** How long it took to open the window's document. `null` in the start window. */
  @observable.ref accessor metrics: Diagnostics["metrics"] = null;
  /** The error that stopped the log. */
  @observable.ref accessor error: string | undefined;
  @observable.ref accessor status: DesktopStatus | undefined;
  @observable.ref accessor maintenanceMessage: string | undefined;
  @observable.ref accessor directoryMessage: string | undefined;
  /** Whether a folder is being opened or a reset is running. */
  @observable.ref accessor isBusy = false;
  readonly #api: DevtoolsChannels;
  #generation = -1;
  #cursor = 0;
  /** Only the answer to the latest request is used. */
  #inspections = 0;
  /** Increases each time the log is started. Answers to earlier readers are ignored. */
  #readers = 0;

  constructor(api: DevtoolsChannels) {
    super();
    this.#api = api;
  }

  override init(): void {
    super.init();
    this.onDestroy(() => void this.#readers++);
    void this.open();
  }

  /** Starts to read the log from its beginning. */
  readonly open = async (): Promise<void> => {
    this.#generation = -1;
    void this.loadStatus();
    await this.#follow(this.#api.ReadDiagnostics.ask(0), "Не удалось открыть диагностику main.");
  };

  readonly clear = (): Promise<void> => this.#follow(this.#api.ClearDiagnostics.ask(), "Не удалось очистить логи.");

  readonly loadStatus = async (): Promise<void> => {
    const inspection = ++this.#inspections;
    const answer = await settle(this.#api.GetDesktopStatus.ask());
    if (inspection !== this.#inspections) return;
    if (answer.ok) this.status = answer.payload;
    else this.maintenanceMessage = "Не удалось получить состояние десктопа.";
  };

  async openDirectory(kind: RequestOf<"OpenDesktopDirectory">): Promise<void> {
    if (this.isBusy) return;
    this.directoryMessage = undefined;
    const opened = await this.#alone(this.#api.OpenDesktopDirectory.ask(kind));
    if (opened.ok) this.directoryMessage = `Открыта папка: ${opened.payload}`;
    else if (opened.error !== CONNECTION_LOST) this.directoryMessage = opened.error;
    else this.directoryMessage = "Не удалось открыть папку: связь с main потеряна.";
  }

  async maintain(what: RequestOf<"MaintainDesktop">): Promise<void> {
    if (this.isBusy) return;
    this.maintenanceMessage = undefined;
    const done = await this.#alone(this.#api.MaintainDesktop.ask(what));
    if (!done.ok) {
      this.maintenanceMessage =
        done.error === CONNECTION_LOST ? "Связь с main потеряна при сбросе." : "Не удалось выполнить сброс.";
    } else if (done.payload === "quitting") this.maintenanceMessage = "Очистка завершена. Приложение закрывается.";
    else if (done.payload === "cancelled") this.maintenanceMessage = "Сброс отменён.";
    else {
      this.maintenanceMessage = "Сброс выполнен.";
      await this.loadStatus();
    }
  }

  async #follow(asked: Promise<Answer<Diagnostics>>, complaint: string): Promise<void> {
    const reader = ++this.#readers;
    const isCurrent = () => reader === this.#readers;
    let answer = await settle(asked);
    while (isCurrent() && answer.ok) {
      this.#take(answer.payload);
      await sleep(READ_EVERY_MS);
      if (!isCurrent()) return;
      answer = await settle(this.#api.ReadDiagnostics.ask(this.#cursor));
      const isLost = !answer.ok && answer.error === CONNECTION_LOST;
      complaint = isLost ? "Связь с логами main потеряна." : "Не удалось получить логи. Повторите подключение.";
    }
    if (isCurrent()) this.error = complaint;
  }

  @action #take({ generation, cursor, dropped, entries, metrics }: Diagnostics): void {
    this.error = undefined;
    // Most answers contain the same metrics.
    if (!isEqual(metrics, this.metrics)) this.metrics = metrics;
    this.#cursor = cursor;
    // The log was cleared, possibly by another window.
    const isNew = generation !== this.#generation;
    this.#generation = generation;
    this.dropped = dropped + (isNew ? 0 : this.dropped);
    if (isNew || entries.length) this.entries = [...(isNew ? [] : this.entries), ...entries].slice(-MAX_ENTRIES);
  }

  async #alone<Payload>(asked: Promise<Answer<Payload>>): Promise<ReceivedAnswer<Payload>> {
    this.isBusy = true;
    const answer = await settle(asked);
    this.isBusy = false;
    return answer;
  }
}

type ReceivedAnswer<Payload> = Answer<Payload> | Failure<typeof CONNECTION_LOST>;

function settle<Payload>(asked: Promise<Answer<Payload>>): Promise<ReceivedAnswer<Payload>> {
  return asked.catch(() => err(CONNECTION_LOST));
}
