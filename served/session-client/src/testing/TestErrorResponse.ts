/** Thrown by an answer of the fake server to fail the request with a status. */
export class TestErrorResponse extends Error {
  readonly status: number;
  readonly body: unknown;

  constructor(status: number, body: unknown = { persistentError: false }) {
    super(`Refused with ${status}`);
    this.status = status;
    this.body = body;
  }
}
