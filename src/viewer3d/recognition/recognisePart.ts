import type { TSolid } from '../brep/model/shapes.ts'
import { recogniseBracket } from './bracket/recogniseBracket.ts'
import type { PartType } from './shared/names.ts'
import type { AttachmentApiRes } from './shared/results.ts'

/** Measures the solids of one part. Answers nothing when what makes the part is not found. */
export type Recogniser = (solids: readonly TSolid[], type: PartType) => AttachmentApiRes | undefined

/** Bases have none: they are known by name only. */
const recognisers: Partial<Record<PartType, Recogniser>> = {
  BracketWithHoles: recogniseBracket,
  BracketWithNut: recogniseBracket,
}

/** The measures of a part, and from where its views are drawn. */
export function recognisePart(type: PartType, solids: readonly TSolid[]): AttachmentApiRes | undefined {
  return solids.length ? recognisers[type]?.(solids, type) : undefined
}
