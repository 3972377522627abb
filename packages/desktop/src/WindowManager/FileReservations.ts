/** The files that are being opened or saved, by key. */
export class FileReservations {
  readonly #keys = new Set<string>();

  /** Runs `work` while no other window can use the file. Returns `otherwise` if another one is already using it. */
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
