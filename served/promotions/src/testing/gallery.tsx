/** A page that shows promotions in any format without an editor. Tests access its state as `gallery`. */
import { layerStack, Overlays, Toaster } from "@zorvy/design-system";
import { whenComponentsAreRendered } from "@zorvy/editor-shared/testing";
import { getLocale } from "@zorvy/i18n";
import { action, observable } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { createRoot } from "react-dom/client";
import * as safeStyle from "../content/safeStyle.ts";
import { exampleImages, examplePromos, exampleTranslations } from "../records/examplePromos.ts";
import type { Promo, SelectedPromo } from "../records/Promo.ts";
import { MultiplePromoRenderer } from "../renderer/MultiplePromoRenderer.tsx";
import type { PromoHost } from "../renderer/PromoHost.ts";
import { takeSavedPromo } from "../renderer/savedPromos.ts";
import { typingPause } from "../renderer/typingPause.ts";
import type { ShownPromo } from "./openPromo.ts";

/** A form with a field of each kind. */
const exampleForm: Promo["formUsersData"] = {
  fields: [
    { condition: "NAME", fieldName: "Имя", placeholder: "Анна" },
    { condition: "TELEPHONE", fieldName: "Телефон", placeholder: "+7 900 000-00-00" },
    { condition: "E_MAIL", fieldName: "Email", placeholder: "anna@example.com" },
    { placeholder: "Компания" },
  ],
};

class Gallery {
  /**
   * Only the reference is observed, so a change has to assign a new array; pushing to this one
   * wouldn't render anything.
   */
  @observable.ref accessor promos: readonly SelectedPromo[] = [];
  /**
   * Overrides for the default `host`. They apply to all promotions on the page, and stay in force
   * for those added later.
   */
  @observable.ref accessor host: Partial<PromoHost> = {};
  /** The events that promotions have reported, oldest first. */
  readonly events: string[] = [];

  /** Resolves when the promotion is visible and its animations have ended, unless it has a condition. */
  async show(shown: ShownPromo): Promise<void> {
    this.add(shown);
    await whenComponentsAreRendered();
    // An endless animation has an end time of Infinity and its `finished` would never settle, so
    // waiting for it would hang `show`.
    const movements = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity);
    // `finished` rejects if an animation is cancelled, for example because its element has been
    // removed. That still counts as ended.
    await Promise.allSettled(movements.map(({ finished }) => finished));
  }

  /**
   * What is left after the named properties, such as `isTouch` or `uid`, is passed on as settings
   * of the host.
   */
  @action add({ format, promo, hasForm, isPersistent = false, ...host }: ShownPromo): void {
    const example: Partial<Promo> = examplePromos[format] ?? {};
    // Later spreads win, and they are shallow: a `leftButton` in `promo` replaces the whole
    // button, including the service action that `withForm` has added.
    const own = { name: "example", ...example, ...(hasForm && withForm(example)), ...promo };
    this.promos = [...this.promos, { format, isPersistent, promo: own }];
    this.setHost(host);
  }

  @action setHost(host: Partial<PromoHost>): void {
    this.host = { ...this.host, ...host };
  }

  @action close({ promo }: SelectedPromo): void {
    this.note("close", promo.name);
    // Compares objects rather than names, because several promotions may share a name. `add`
    // creates a new `promo` object each time.
    this.promos = this.promos.filter((other) => other.promo !== promo);
  }

  /**
   * Strings are kept as they are and other values become JSON, so `note("metric", "a", { b: 1 })`
   * adds `metric / a / {"b":1}`. An undefined value leaves its place empty.
   */
  readonly note = (...words: unknown[]): void => {
    this.events.push(words.map((word) => (typeof word === "string" ? word : JSON.stringify(word))).join(" / "));
  };
}

/** Adds the action to all buttons, because each format sends the form with a different one. */
function withForm({ leftButton, rightButton, firstButton }: Partial<Promo>): Partial<Promo> {
  // The name has to be a key of `serviceActions` in `host`, where `greet` records its arguments as
  // an event.
  const serviceAction = { name: "greet" };
  return {
    formUsersData: exampleForm,
    leftButton: { ...leftButton, serviceAction },
    rightButton: { ...rightButton, serviceAction },
    firstButton: { ...firstButton, serviceAction },
  };
}

const gallery = new Gallery();

const host: PromoHost = {
  lang: getLocale(),
  isActive: true,
  project: "stowlyDesktop",
  uid: "42",
  urls: { marvane: "https://tariffs.example.com", gateway: "https://gateway.example.com" },
  translations: exampleTranslations,
  imageStore: exampleImages,
  userData: {
    saveShow: async ({ promo }) => gallery.note("saveShow", promo.name),
    saveAction: async ({ promo }) => gallery.note("saveAction", promo.name),
  },
  serviceActions: {
    greet: (args) => gallery.note("greet", args),
    fail() {
      throw new Error("The service fails");
    },
  },
  quendoOuterPayHandler: (product) => gallery.note("pay", product),
  plugins: [
    {
      id: "broken",
      Component() {
        throw new Error("It can't be drawn");
      },
    },
    {
      id: "plugin",
      Component: ({ isActive, onDeactivate }) =>
        isActive ? (
          <button type="button" id="plugin" onClick={onDeactivate}>
            The page’s own
          </button>
        ) : null,
      onActionButtonClick: () => gallery.note("plugin"),
    },
  ],
  sendMetric: (...path) => gallery.note("metric", ...path),
  onError: (error) => gallery.note("error", String(error)),
};

/**
 * Rendered again when `promos` or `host` of the gallery is replaced. The gallery's settings come
 * after the defaults and so override them.
 */
const Promos = observer(() => (
  <MultiplePromoRenderer
    {...host}
    {...gallery.host}
    currentPromos={gallery.promos}
    onClose={(promo) => gallery.close(promo)}
  />
));

document.documentElement.lang = getLocale();
// The text field stands in for the document. It is looked up at each call, since it is rendered
// only further below.
layerStack.focusDocument = () => document.getElementById("document")!.focus();
// `track` counts as input itself, so `rest` would start near 3000 ms. Calling `end` right after it
// brings `rest` to 0, and the first promotion needn't wait; in the reverse order it would.
typingPause.track();
typingPause.end();
// Links are recorded instead of opened. Callers get null, as they would from a blocked popup.
window.open = (address) => {
  gallery.note("open", address);
  return null;
};
// Code that tests evaluate in the page can't reach the scope of a module, so what they use has to
// be global.
Object.assign(window, { gallery, takeSavedPromo, ...safeStyle });

createRoot(document.getElementById("root")!).render(
  <>
    <div>
      <Promos />
    </div>
    <header>
      <button type="button" id="anchor">
        <span>Anchor</span>
      </button>
    </header>
    <textarea id="document" aria-label="Document" />
    <Toaster />
    <Overlays />
  </>,
);
