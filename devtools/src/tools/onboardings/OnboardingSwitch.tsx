import { Button } from "@zorvy/design-system";
import { offerToSave } from "../../host/offerToSave.tsx";
import { ActionRow } from "../../tasks/ActionRow.tsx";

const SWITCH = "disable-onboarding";

export const areOnboardingsOff = () => document.cookie.includes(`${SWITCH}=`);

/** Switches onboardings off or on for all pages, and resets those that were shown. */
export function OnboardingSwitch({ onReset }: { onReset: (() => void) | undefined }) {
  return (
    <ActionRow>
      <Button onClick={() => void switchAll()}>
        {areOnboardingsOff() ? "Force enable onboardings" : "Force disable onboardings"}
      </Button>
      <Button onClick={() => onReset?.()}>Reset onboardings</Button>
    </ActionRow>
  );
}

/** The page reads the cookie when it loads, so it is reloaded. */
async function switchAll(): Promise<void> {
  if (!(await offerToSave())) return;
  // biome-ignore lint/suspicious/noDocumentCookie: The page reads it at once.
  document.cookie = areOnboardingsOff() ? `${SWITCH}=; path=/; max-age=0` : `${SWITCH}=true; path=/`;
  location.reload();
}
