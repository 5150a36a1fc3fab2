/** Refuses a request. The status tells the client what to do next, `details` which objects are meant. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly details: unknown[] = [],
  ) {
    super(message)
  }
}
