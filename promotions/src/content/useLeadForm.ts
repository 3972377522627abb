/*
 * Keeps what a user types into a promotion's form and sends it once. Each render builds the fields
 * from the typed texts, together with their errors, and `canSend` follows from these and the
 * consent. `send` starts the delivery and closes the form without waiting for the reply. A failure
 * therefore shows up later as a toast, whose button repeats the delivery.
 */
import { toastStore } from "@zorvy/design-system/core";
import { assert } from "@zorvy/utils";
import { useContext, useRef, useState } from "react";
import type { FormUsersData, PromoAction } from "../records/Promo.ts";
import { askService } from "../services/askService.ts";
import { pageAddress } from "../services/pageAddress.ts";
import { EnvironmentContext } from "./contexts.ts";
import { filterInput, getInputType, getValidationError } from "./leadFields.ts";
import { t } from "./messages.ts";

const PERSONAL_DATA_PATH = "/v1/marketing-Tandem/personal-data";

export interface LeadFormOptions {
  readonly form: FormUsersData | undefined;
  /** What the button does that sends the form. */
  readonly action: PromoAction | undefined;
  readonly onDeactivate: () => void;
  readonly onAction: () => void;
}

export interface LeadField {
  readonly label: string;
  readonly placeholder: string;
  readonly inputType: "tel" | "email" | "text";
  readonly value: string;
  readonly error: string | undefined;
  readonly onChange: (text: string) => void;
}

/** What a promotion asks its user to fill in. */
export interface LeadForm {
  readonly fields: readonly LeadField[];
  readonly consent: {
    readonly text: string;
    readonly isChecked: boolean;
    readonly onChange: (isChecked: boolean) => void;
  };
  /**
   * The caller has to respect this, as `send` doesn't check it.
   */
  readonly canSend: boolean;
  readonly send: () => void;
}

/** Returns a promotion's form, if it has one. */
export function useLeadForm({ form, action, onDeactivate, onAction }: LeadFormOptions): LeadForm | undefined {
  const { urls, uid, project, promoId, serviceActions = {} } = useContext(EnvironmentContext);
  // Keyed by the field's index. A field that hasn't been touched has no entry and counts as "".
  const [texts, setTexts] = useState<Readonly<Record<number, string>>>({});
  const [isChecked, setChecked] = useState(false);
  // A ref changes at once, while a state would still hold the old value if a second click came
  // before the next render.
  const wasSent = useRef(false);
  // Comes after all hooks, because React needs the same hooks in each render, with or without a
  // form.
  if (!form?.fields?.length) return undefined;

  const fields = form.fields.map(({ fieldName, placeholder, condition }, index) => {
    const value = texts[index] ?? "";
    return {
      label: fieldName ?? "",
      placeholder: placeholder ?? "",
      inputType: getInputType(condition),
      value,
      error: getValidationError(value, condition),
      // Builds on the latest texts instead of those of this render, so two changes in a row don't
      // undo each other.
      onChange: (text: string) => setTexts((texts) => ({ ...texts, [index]: filterInput(text, condition) })),
    };
  });
  const conditions = form.fields.map(({ condition }) => condition);
  // Only the first field with a condition gets it as its key, since a repeated key would overwrite
  // the earlier value. Conditions a, b, a give the keys a, b and field_2, and a field without a
  // condition at index 1 gives field_1.
  const keyOf = (index: number) => {
    const condition = conditions[index];
    return condition && conditions.indexOf(condition) === index ? condition : `field_${index}`;
  };

  // Works on the values of the render in which `send` was called, so a retry sends the same texts
  // even though the form is closed.
  async function deliver(): Promise<void> {
    const service = action?.serviceAction;
    const lead = {
      formData: Object.fromEntries(fields.map(({ value }, index) => [keyOf(index), value])),
      audienceType: form?.audienceType || "b2b",
      source: project,
      sourceUrl: pageAddress(),
      formName: promoId,
    };
    // The assertions are inside too, so a form that nobody takes ends in the same toast as a
    // failed request.
    try {
      if (service?.name === "sendPersonalData") {
        assert(urls.gateway && uid, "Nobody takes forms of this user");
        await askService(urls.gateway + PERSONAL_DATA_PATH, { method: "POST", body: { uid, ...lead } });
      } else {
        // Looks at own members only, so a name such as "toString" isn't found on the prototype.
        assert(service && Object.hasOwn(serviceActions, service.name), "Nobody takes this form");
        // The lead comes last and wins over arguments of the same name. `Object` turns missing
        // arguments into an empty object.
        await serviceActions[service.name]!({ ...Object(service.args), ...lead });
      }
    } catch (error) {
      console.error("[flyerbox] sendPersonalData failed:", error);
      toastStore.create({
        feedback: "danger",
        title: t("notSent"),
        actions: [{ text: t("sendAgain"), testId: "send-again", onClick: () => void deliver() }],
      });
    }
  }

  return {
    fields,
    consent: { text: t("consent", { site: location.host }), isChecked, onChange: setChecked },
    canSend: isChecked && fields.every(({ value, error }) => value.trim() && !error),
    send() {
      // Stays set after a failure. The toast calls `deliver` directly, so it gets past this and
      // doesn't run the callbacks again.
      if (wasSent.current) return;
      wasSent.current = true;
      void deliver();
      onDeactivate();
      onAction();
    },
  };
}
