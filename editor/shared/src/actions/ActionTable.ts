import { layerStack, toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { event, logger, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";
import { type Action, type ActionPlace, labelText, type UsageDetails } from "./Action.ts";
import { classifyUiSource } from "./classifyUiSource.ts";
import { pendingEdits } from "./PendingEdits.ts";

const { t } = createMessages({
  failed: {
    ru: "Не удалось выполнить действие",
    en: "Couldn’t complete the action",
    tr: "İşlem tamamlanamadı",
    kk: "Әрекетті орындау мүмкін болмады",
  },
});

/** The properties of an action that are needed to count its use. */
export type CountedAction = Pick<Action<any>, "name" | "label" | "repeats" | "tallyoPath">;

/** The actions of the editor. All actions must be run through this class. */
export class ActionTable {
  /**
   * Fires with the path for the usage statistics before an action runs, or when something else is counted. The last
   * part is the caller.
   */
  readonly counted = event<readonly string[]>();
  /**
   * Returns the path for an action without a `tallyoPath` for the place. If this is `undefined`, such actions aren't
   * counted.
   */
  defaultPath?: (action: CountedAction, place: ActionPlace, name?: string) => readonly string[] | undefined;
  readonly #byName = new Map<string, Action<any>>();
  readonly #byKey = new Map<string, Action<any>[]>();

  /** All actions in the order in which they were added. */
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

  /** Returns the actions with a shortcut, in the order in which they were added. */
  boundTo(key: string): readonly Action<any>[] {
    return this.#byKey.get(key) ?? [];
  }

  /** Whether an action is currently applicable, regardless of whether the document is read-only. */
  applies(action: Pick<Action, "isEnabled" | "needsNoDocument">): boolean {
    const hasDocument = appStore.isDocumentLoaded && !appStore.isStopped;
    return (hasDocument || !!action.needsNoDocument) && (action.isEnabled?.() ?? true);
  }

  /** Whether the controls of an action are enabled. */
  isEnabled(action: Pick<Action, "isEnabled" | "needsNoDocument" | "edits">): boolean {
    return !(action.edits && appStore.isReadonly) && this.applies(action);
  }

  /** Counts the use of an action without running it, or an event that isn't an action by its name. */
  count(counted: CountedAction | string, place: ActionPlace, use: UsageDetails = {}): void {
    const action = typeof counted === "string" ? { name: counted } : counted;
    if (use.isRepeated) return;
    const { caller = "User_action", additionalTallyoValue, specialTallyoNameForVoid: name } = use;
    const found = action.tallyoPath?.[place] ?? this.defaultPath?.(action, place, name);
    const path = typeof found === "function" ? found(name ?? "") : found;
    if (path) this.counted.fire([...path, caller, ...(additionalTallyoValue ? [additionalTallyoValue] : [])]);
  }

  /** Runs an action if it is enabled. Shows a notice if the document is read-only or the action fails. */
  run(action: Action, place: ActionPlace): void;
  run<Options>(action: Action<Options>, place: ActionPlace, options: Options, use?: UsageDetails): void;
  run(action: Action<unknown>, place: ActionPlace, options?: unknown, use?: UsageDetails): void {
    // After an edit from the toolbar, the focus returns to the document, so that a keyboard user can continue typing.
    if (action.edits && place === "Toolbar") layerStack.focusDocument();
    if (!this.applies(action) || (action.edits && !appStore.ensureEditing(classifyUiSource(place)))) return;
    this.count(action, place, use);
    const complain = (error: unknown) => {
      logger.error("An action failed", "action", { error, additional: { action: action.name } });
      toastStore.create({
        id: "action-failed",
        feedback: "danger",
        title: t("failed"),
        children: labelText(action.label),
      });
    };
    try {
      const outcome = action.run(options, place);
      if (!(outcome instanceof Promise)) return;
      if (action.edits) pendingEdits.add(outcome);
      outcome.catch(complain);
    } catch (error) {
      complain(error);
    }
  }
}

export const actionTable = service(ActionTable);
