import { firstState } from "@zorvy/desktop-ipc";

/** Where a flag's ticket is found, if it names one and the build knows the place of tickets. */
export function flagTicketUrl(flag: string): string | undefined {
  const place = firstState().devtools?.tickets;
  const ticket = /[A-Z][A-Z\d]*-\d+/.exec(flag)?.[0];
  return place && ticket && place + ticket;
}
