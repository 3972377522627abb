import { err, ok, type Result, toError } from "@zorvy/utils";
import { desktopConfig } from "../config/desktopConfig.ts";
import { NetworkSystem } from "./NetworkSystem.ts";

const TIME_LIMIT_MS = 30_000;

/** Sends a request for formulas of a document to the formula server, if the build has one. */
export async function askFormulaServer(
  documentId: string,
  { route, body }: { route: string; body?: unknown },
): Promise<Result<{ status: number; body: unknown }, string>> {
  const { formulaServer } = desktopConfig();
  if (!formulaServer) return err("There is no formula server");
  try {
    const response = await NetworkSystem.fetch(`${formulaServer}/session/main/${documentId}/${route}`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body ?? null),
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });
    const text = await response.text();
    return ok({ status: response.status, body: response.ok && text ? JSON.parse(text) : null });
  } catch (error) {
    return err(toError(error).message);
  }
}
