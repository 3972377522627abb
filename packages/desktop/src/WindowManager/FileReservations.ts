/** The files that are being opened or saved just now, by their keys. */
export class FileReservations {
  readonly #keys = new Set<string>();

  /** Runs `work` while no other window may have the file; returns `otherwise` when one has it. */
  async hold<Outcome, Refusal>(
    key: string,
    work: () => Promise<Outcome>,
    otherwise: Refusal,
  ): Promise<Outcome | Refusal> {
    if (this.#keys.has(key)) return otherwise;
    this.#keys.add(key);
    try {
      return await work();
    } finally {
      this.#keys.delete(key);
    }
  }
}
