/*
 * Keeps the state of a promotion's form and sends it to the receiver found for the format's
 * button. Typed text is filtered, stored by field index and validated again on each render.
 * Sending closes the promotion at once, so a later failure is reported in a toast that offers
 * another attempt.
 */
import { toastStore } from "@zorvy/design-system/core";
import { useContext, useRef, useState } from "react";
import { pageAddress } from "../services/pageAddress.ts";
import { EnvironmentContext } from "./contexts.ts";
import type { FormatProps } from "./FormatProps.ts";
import { type FormFormat, findFormAction, findLeadReceiver } from "./findLeadReceiver.ts";
import { filterInput, getInputType, getValidationError } from "./leadFields.ts";
import { t } from "./messages.ts";

export interface LeadField {
  readonly label: string;
  readonly placeholder: string;
  readonly inputType: "tel" | "email" | "text";
  readonly value: string;
  readonly error: string | undefined;
  readonly onChange: (text: string) => void;
}

/** The form of a promotion. */
export interface LeadForm {
  readonly fields: readonly LeadField[];
  readonly consent: {
    readonly text: string;
    readonly isChecked: boolean;
    readonly onChange: (isChecked: boolean) => void;
  };
  readonly canSend: boolean;
  readonly send: () => void;
}

/** Returns the form of a promotion, or `undefined` if it has none or no service receives it. */
export function useLeadForm(
  format: FormFormat,
  { promo, onDeactivate, onAction }: Omit<FormatProps, "isActive">,
): LeadForm | undefined {
  const environment = useContext(EnvironmentContext);
  const [texts, setTexts] = useState<Readonly<Record<number, string>>>({});
  const [isChecked, setChecked] = useState(false);
  const wasSent = useRef(false);
  const form = promo.formUsersData;
  const receive = findLeadReceiver(findFormAction(promo, format), environment);
  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // each render.
  if (!form?.fields?.length || !receive) return undefined;

  const fields = form.fields.map(({ fieldName, placeholder, condition }, index) => {
    const value = texts[index] ?? "";
    return {
      label: fieldName ?? "",
      placeholder: placeholder ?? "",
      inputType: getInputType(condition),
      value,
      error: getValidationError(value, condition),
      onChange: (text: string) => setTexts((texts) => ({ ...texts, [index]: filterInput(text, condition) })),
    };
  });
  const conditions = form.fields.map(({ condition }) => condition);
  // Conditions serve as keys of the sent data, and a repeated one would overwrite the earlier
  // value. For NAME, NAME and no condition, the keys are NAME, field_1 and field_2.
  const keyOf = (index: number) => {
    const condition = conditions[index];
    return condition && conditions.indexOf(condition) === index ? condition : `field_${index}`;
  };

  // A retry calls this same closure, so it sends the values from the render in which the form was
  // sent, and it bypasses `wasSent`.
  const deliver = async () => {
    const lead = {
      formData: Object.fromEntries(fields.map(({ value }, index) => [keyOf(index), value])),
      audienceType: form.audienceType || "b2b",
      source: environment.project,
      sourceUrl: pageAddress(),
      formName: environment.promoId,
    };
    try {
      await receive(lead);
    } catch (error) {
      console.error("[flyerbox] sendPersonalData failed:", error);
      toastStore.create({
        feedback: "danger",
        title: t("notSent"),
        actions: [{ text: t("sendAgain"), testId: "send-again", onClick: () => void deliver() }],
      });
    }
  };

  return {
    fields,
    consent: { text: t("consent", { site: location.host }), isChecked, onChange: setChecked },
    canSend: isChecked && fields.every(({ value, error }) => value.trim() && !error),
    send() {
      // A ref changes immediately, unlike state, so a second click before the next render is
      // ignored too.
      if (wasSent.current) return;
      wasSent.current = true;
      // The part up to the first `await` runs synchronously, so the page address is read before
      // `onDeactivate` is called.
      void deliver();
      onDeactivate();
      onAction();
    },
  };
}
