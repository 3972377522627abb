import type { Answer } from "@zorvy/desktop-ipc";
import type { CapturedLogEntry, DesktopStatus, DevtoolsChannels, Diagnostics } from "@zorvy/desktop-ipc/devtools";
import { action, Initable, observable } from "@zorvy/signals";
import { err, type Failure, isEqual, sleep } from "@zorvy/utils";

const READ_EVERY_MS = 250;
const MOST_ENTRIES = 500;

/** What an answer's error says when there is none, as the main process is out of reach. */
const LOST = Symbol("lost");

type RequestOf<Name extends keyof DevtoolsChannels> = NonNullable<Parameters<DevtoolsChannels[Name]["ask"]>[0]>;

/** What the main process tells of itself: its log, which all pages share, its files and how they are reset. */
export class DesktopDiagnostics extends Initable {
  @observable.ref accessor entries: readonly CapturedLogEntry[] = [];
  /** How many lines have come and gone unseen. */
  @observable.ref accessor dropped = 0;
  /** What the opening of the window's document has taken. The start window has none. */
  @observable.ref accessor metrics: Diagnostics["metrics"] = null;
  /** Why the log has stopped. */
  @observable.ref accessor error: string | undefined;
  @observable.ref accessor status: DesktopStatus | undefined;
  @observable.ref accessor maintenanceMessage: string | undefined;
  @observable.ref accessor directoryMessage: string | undefined;
  /** Whether a folder is being opened, or something reset. */
  @observable.ref accessor isBusy = false;
  readonly #api: DevtoolsChannels;
  #generation = -1;
  #cursor = 0;
  /** Only the latest look at the status counts. */
  #inspections = 0;
  /** Counts the times that the log was begun: what an earlier reader still hears is dropped. */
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

  /** Begins to follow the log anew. */
  readonly open = async (): Promise<void> => {
    this.#generation = -1;
    void this.inspect();
    await this.#follow(this.#api.ReadDiagnostics.ask(0), "Не удалось открыть диагностику main.");
  };

  readonly clear = (): Promise<void> => this.#follow(this.#api.ClearDiagnostics.ask(), "Не удалось очистить логи.");

  readonly inspect = async (): Promise<void> => {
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
    else if (opened.error !== LOST) this.directoryMessage = opened.error;
    else this.directoryMessage = "Не удалось открыть папку: связь с main потеряна.";
  }

  async maintain(what: RequestOf<"MaintainDesktop">): Promise<void> {
    if (this.isBusy) return;
    this.maintenanceMessage = undefined;
    const done = await this.#alone(this.#api.MaintainDesktop.ask(what));
    if (!done.ok) {
      this.maintenanceMessage =
        done.error === LOST ? "Связь с main потеряна при сбросе." : "Не удалось выполнить сброс.";
    } else if (done.payload === "quitting") this.maintenanceMessage = "Очистка завершена. Приложение закрывается.";
    else if (done.payload === "cancelled") this.maintenanceMessage = "Сброс отменён.";
    else {
      this.maintenanceMessage = "Сброс выполнен.";
      await this.inspect();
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
      const isLost = !answer.ok && answer.error === LOST;
      complaint = isLost ? "Связь с логами main потеряна." : "Не удалось получить логи. Повторите подключение.";
    }
    if (isCurrent()) this.error = complaint;
  }

  @action #take({ generation, cursor, dropped, entries, metrics }: Diagnostics): void {
    this.error = undefined;
    // Most reads bring the same again.
    if (!isEqual(metrics, this.metrics)) this.metrics = metrics;
    this.#cursor = cursor;
    // Somebody has emptied the log.
    const isNew = generation !== this.#generation;
    this.#generation = generation;
    this.dropped = dropped + (isNew ? 0 : this.dropped);
    if (isNew || entries.length) this.entries = [...(isNew ? [] : this.entries), ...entries].slice(-MOST_ENTRIES);
  }

  async #alone<Payload>(asked: Promise<Answer<Payload>>): Promise<Heard<Payload>> {
    this.isBusy = true;
    const answer = await settle(asked);
    this.isBusy = false;
    return answer;
  }
}

type Heard<Payload> = Answer<Payload> | Failure<typeof LOST>;

function settle<Payload>(asked: Promise<Answer<Payload>>): Promise<Heard<Payload>> {
  return asked.catch(() => err(LOST));
}
