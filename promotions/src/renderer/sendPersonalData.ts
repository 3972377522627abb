import { httpsOrigin } from "@zorvy/services-menu";
import { assert } from "@zorvy/utils";

const TIMEOUT_MS = 15_000;

export interface PersonalData {
  readonly uid: string;
  readonly formData: Readonly<Record<string, string>>;
  readonly audienceType: string;
  /** The surface and the page on which the form was filled in. */
  readonly source: string;
  readonly sourceUrl: string;
  readonly formName: string;
}

/** Hands over what a user has filled in. It is sent even if the page closes now. */
export async function sendPersonalData(gateway: string | undefined, data: PersonalData): Promise<void> {
  assert(httpsOrigin(gateway), "Nobody takes forms");
  assert(data.uid, "The user is unknown");
  const response = await fetch(`${gateway}/v1/marketing-Tandem/personal-data`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(data),
    referrerPolicy: "no-referrer",
    keepalive: true,
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  assert(response.ok, "The form was refused");
}
