import { Button } from "@zorvy/design-system";
import { saveFirst } from "../../host/saveFirst.tsx";
import { ActionRow } from "../../tasks/ActionRow.tsx";

const SWITCH = "disable-onboarding";

export const areOnboardingsOff = () => document.cookie.includes(`${SWITCH}=`);

/** Says for all pages whether they explain what is new, and asks the page around to forget what it has explained. */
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

/** The page looks at the cookie when it decides what to show, so it begins anew. */
async function switchAll(): Promise<void> {
  if (!(await saveFirst())) return;
  // biome-ignore lint/suspicious/noDocumentCookie: The page reads it at once.
  document.cookie = areOnboardingsOff() ? `${SWITCH}=; path=/; max-age=0` : `${SWITCH}=true; path=/`;
  location.reload();
}
