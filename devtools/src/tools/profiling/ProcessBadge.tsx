/*
 * Shows a process name as a badge with a tone for each process.
 */
import { Badge } from "@zorvy/design-system";

const TONES = { main: "warning", renderer: "success", utility: "info" } as const;

export function ProcessBadge({ process }: { process: keyof typeof TONES }) {
  return <Badge tone={TONES[process]}>{process}</Badge>;
}
