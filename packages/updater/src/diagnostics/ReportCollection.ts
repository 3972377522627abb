/** A file of a support report. */
export interface DiagnosticEntry {
  path: string;
  data: Uint8Array;
}

/** The origin of a file or issue in the report. */
interface Source {
  operationId?: string;
  file?: string;
}

/** Collects the files about updates for a support report, and a list of what is missing. */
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
