/*
 * Lets the user of the tools choose which promotions a web page gets. The runtime's mode decides
 * between a switch for local examples, which takes effect at once, and a form whose values wait
 * for "Apply". `PromotionChoice` keeps the edited values apart from the applied ones, and
 * `paramsOf` brings both into the same form.
 */
import { Button, RadioGroup, Switch, TextField } from "@zorvy/design-system";
import { ActionRow, definePlugin } from "@zorvy/devtools/plugins";
import { promoRuntime } from "@zorvy/promotions/runtime";
import { observable, reaction } from "@zorvy/signals";

interface Params {
  cellaroVersion: string;
  debugParams?: string;
}

class PromotionChoice {
  /** The initial parameters of the web page. */
  readonly #found = paramsOf(promoRuntime.devtools);
  /**
   * Has to stay below `#found`, because field initializers run in order.
   */
  @observable.ref accessor appliedParams = this.#found;
  @observable.ref accessor cellaroVersion = this.#found.cellaroVersion;
  @observable.ref accessor debugParams = this.#found.debugParams ?? "";
  @observable.ref accessor mockDataVisible = false;

  /**
   * Compares normalized values, so an empty text field equals parameters without `debugParams`,
   * and an unknown version equals "prod".
   */
  get hasUnappliedChanges(): boolean {
    const { cellaroVersion, debugParams } = paramsOf(this);
    return cellaroVersion !== this.appliedParams.cellaroVersion || debugParams !== this.appliedParams.debugParams;
  }

  /**
   * The default is evaluated at each call, so it takes the values that are being edited at that
   * moment.
   */
  apply(params = paramsOf(this)): void {
    promoRuntime.devtools.applyParams(params);
    this.appliedParams = params;
  }

  /**
   * Applies what was found when this object was created. The edited fields keep their values.
   */
  reset(): void {
    this.apply(this.#found);
    promoRuntime.devtools.setMockDataVisible(false);
  }
}

/** Selects the source of promotions. Only for web pages with promotions. */
export const promotionsPlugin = definePlugin({
  id: "core.flyerbox",
  enablePolicy: "off",
  meta: {
    title: "Flyerbox",
    description: "Версия конфигурации промо или отображение локальных моковых данных.",
    order: 80,
  },
  init({ persist, un, addSettings }) {
    const choice = new PromotionChoice();
    persist(choice, "cellaroVersion");
    persist(choice, "mockDataVisible");
    // Switching the plugin off runs this, so the web page returns to its initial promotions.
    un(() => choice.reset());
    if (promoRuntime.devtools.mode === "mock") {
      reaction(() => choice.mockDataVisible, promoRuntime.devtools.setMockDataVisible, { fireImmediately: true });
      addSettings(() => (
        <Switch
          label="Show local examples"
          isSelected={choice.mockDataVisible}
          onChange={(isOn) => (choice.mockDataVisible = isOn)}
        />
      ));
    } else {
      // Nothing here reacts to a changed field: the runtime gets the parameters only when "Apply"
      // calls `choice.apply()`.
      addSettings(() => (
        <>
          <RadioGroup
            label="Configuration"
            view="row"
            items={[
              { itemKey: "prod", label: "prod" },
              { itemKey: "test", label: "test" },
            ]}
            selectedKey={paramsOf(choice).cellaroVersion}
            onChange={(version) => (choice.cellaroVersion = version)}
          />
          <TextField
            label="Debug parameters"
            value={choice.debugParams}
            onChange={(text) => (choice.debugParams = text)}
          />
          <ActionRow>
            <Button isDisabled={!choice.hasUnappliedChanges} onClick={() => choice.apply()}>
              Apply
            </Button>
            <Button isDisabled={!choice.debugParams} onClick={() => (choice.debugParams = "")}>
              Clear
            </Button>
          </ActionRow>
        </>
      ));
    }
  },
});

/** Returns valid parameters. Every version except "test" is the production version. */
function paramsOf({ cellaroVersion, debugParams }: Params): Params {
  // An empty `debugParams` spreads nothing, so the key is missing instead of holding an empty
  // string.
  return { cellaroVersion: cellaroVersion === "test" ? "test" : "prod", ...(debugParams && { debugParams }) };
}
