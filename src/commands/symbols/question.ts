/** A value that is typed in between. */
export interface Question {
  /** Message identifier. */
  ask: string
  present: string
  take(text: string): void
}
