/** Why a value changes nothing, as message identifiers. */
export interface Refusal {
  refused: string
  title?: string
  values?: Record<string, number>
}

export const isRefusal = (answer: object): answer is Refusal => 'refused' in answer

export const NO_STAIR: Refusal = { refused: 'arch.stair.noStair' }
export const NO_STEPS: Refusal = { refused: 'arch.stair.noSteps' }
