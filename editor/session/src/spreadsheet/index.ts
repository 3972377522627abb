import { useSessionServices } from "../session/useSessionServices.ts";

/** Makes this a page that edits a workbook with others, on a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  useSessionServices();
}
