/** A part of a support report. */
export interface DiagnosticEntry {
  path: string;
  data: Uint8Array;
}

/** What a piece of the report is about. */
interface Source {
  operationId?: string;
  file?: string;
}

/** Gathers what a support report tells of the updates, and what is missing in it. */
export class ReportCollection {
  readonly entries: DiagnosticEntry[] = [];
  readonly collectedFiles: (Source & { archivePath: string; bytes: number; truncated: boolean })[] = [];
  readonly issues: (Source & { reason: string })[] = [];

  addDocument(path: string, value: unknown): void {
    this.entries.push({ path, data: Buffer.from(`${JSON.stringify(value, null, 2)}\n`) });
  }

  addFile(source: Source, archivePath: string, data: Uint8Array, truncated: boolean): void {
    this.entries.push({ path: archivePath, data });
    this.collectedFiles.push({ ...source, archivePath, bytes: data.length, truncated });
  }

  miss(reason: string, source: Source = {}): void {
    this.issues.push({ ...source, reason });
  }
}
