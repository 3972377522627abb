import { layerStack, toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { event, logger, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";
import { type Action, type ActionPlace, textOf, type Use } from "./Action.ts";
import { classifyUiSource } from "./classifyUiSource.ts";
import { runningEdits } from "./RunningEdits.ts";

const { t } = createMessages({
  failed: {
    ru: "Не удалось выполнить действие",
    en: "Couldn’t complete the action",
    tr: "İşlem tamamlanamadı",
    kk: "Әрекетті орындау мүмкін болмады",
  },
});

/** What has to be known of an action to count it. */
export type CountedAction = Pick<Action<any>, "name" | "label" | "repeats" | "tallyoPath">;

/** The actions of a page, and the one road on which they are run. */
export class ActionTable {
  /**
   * An action with a path for its place is about to run, or something else was counted. Who asked for it ends the path.
   */
  readonly counted = event<readonly string[]>();
  /** What actions are counted as that name no path for a place. Without this they aren't. */
  defaultPath?: (action: CountedAction, place: ActionPlace, name?: string) => readonly string[] | undefined;
  readonly #byName = new Map<string, Action<any>>();
  readonly #byKey = new Map<string, Action<any>[]>();

  /** In the order in which they were added. */
  get actions(): Action<any>[] {
    return [...this.#byName.values()];
  }

  add(action: Action<any>): void {
    if (this.#byName.has(action.name)) throw new VError(`There is an action "${action.name}" already`);
    this.#byName.set(action.name, action);
    for (const key of action.keys ?? []) {
      if (!/^(Mod\+)?(Alt\+)?(Shift\+)?[A-Z]\w+$/.test(key)) throw new VError(`"${key}" names no key`);
      this.#byKey.set(key, [...this.boundTo(key), action]);
    }
  }

  /** The actions that share a key, in the order in which they were added. */
  boundTo(key: string): readonly Action<any>[] {
    return this.#byKey.get(key) ?? [];
  }

  /** Whether an action makes sense now, be the document read-only or not. */
  applies(action: Pick<Action, "isEnabled" | "needsNoDocument">): boolean {
    const hasDocument = appStore.isDocumentLoaded && !appStore.isStopped;
    return (hasDocument || !!action.needsNoDocument) && (action.isEnabled?.() ?? true);
  }

  /** Whether its controls can be used. */
  isEnabled(action: Pick<Action, "isEnabled" | "needsNoDocument" | "edits">): boolean {
    return !(action.edits && appStore.isReadonly) && this.applies(action);
  }

  /** Counts an action without running it, or by its name something else that the user did or met. */
  count(counted: CountedAction | string, place: ActionPlace, use: Use = {}): void {
    const action = typeof counted === "string" ? { name: counted } : counted;
    if (use.isRepeated) return;
    const { caller = "User_action", additionalTallyoValue, specialTallyoNameForVoid: name } = use;
    const found = action.tallyoPath?.[place] ?? this.defaultPath?.(action, place, name);
    const path = typeof found === "function" ? found(name ?? "") : found;
    if (path) this.counted.fire([...path, caller, ...(additionalTallyoValue ? [additionalTallyoValue] : [])]);
  }

  /** Runs an action if it may run. The user is told when the document is read-only, and when the action fails. */
  run(action: Action, place: ActionPlace): void;
  run<Options>(action: Action<Options>, place: ActionPlace, options: Options, use?: Use): void;
  run(action: Action<unknown>, place: ActionPlace, options?: unknown, use?: Use): void {
    // A user who has walked to the toolbar by keys wants to type on.
    if (action.edits && place === "Toolbar") layerStack.focusDocument();
    if (!this.applies(action) || (action.edits && !appStore.ensureEditing(classifyUiSource(place)))) return;
    this.count(action, place, use);
    const complain = (error: unknown) => {
      logger.error("An action failed", "action", { error, additional: { action: action.name } });
      toastStore.create({
        id: "action-failed",
        feedback: "danger",
        title: t("failed"),
        children: textOf(action.label),
      });
    };
    try {
      const outcome = action.run(options, place);
      if (!(outcome instanceof Promise)) return;
      if (action.edits) runningEdits.add(outcome);
      outcome.catch(complain);
    } catch (error) {
      complain(error);
    }
  }
}

export const actionTable = service(ActionTable);
