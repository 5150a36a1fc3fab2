/** What is placed: a record for the object that its type makes. */
export interface Placed {
  typeName: string
  [attribute: string]: unknown
}
