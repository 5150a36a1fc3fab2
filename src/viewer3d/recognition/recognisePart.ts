import type { TSolid } from '../brep/model/shapes.ts'
import { recognitionIronBracket } from './aluminium/recognitionIronBracket.ts'
import { recogniseBracket } from './bracket/recogniseBracket.ts'
import { type NailPostType, recogniseNailPost } from './nailPost/recogniseNailPost.ts'
import { recogniseSpacer } from './spacer/recogniseSpacer.ts'
import type { PartType } from './shared/names.ts'
import { type AttachmentApiRes, getIronBracketApiRes, getPinApiRes, getTongueApiRes } from './shared/results.ts'
import { recogTongue, type TongueType } from './tongue/recogTongue.ts'

/** Measures the solids of one part. Answers nothing when what makes the part is not found. */
export type Recogniser = (solids: readonly TSolid[], type: PartType) => AttachmentApiRes | undefined

const recogniseTongue: Recogniser = (solids, type) =>
  getTongueApiRes(recogTongue([...solids], type as TongueType), type)

const recognisePost: Recogniser = (solids, type) => {
  const post = recogniseNailPost(solids, type as NailPostType)
  return post && getPinApiRes(post)
}

/** Bases have none: they are known by name only. */
const recognisers: Partial<Record<PartType, Recogniser>> = {
  BracketWithHoles: recogniseBracket,
  BracketWithNut: recogniseBracket,
  TriangularSpacer: recogniseSpacer,
  TrapezoidalSpacer: recogniseSpacer,
  SquareSpacer: recogniseSpacer,
  AluminiumAlloyBracket: (solids) => getIronBracketApiRes(recognitionIronBracket(solids)),
  TTongue: recogniseTongue,
  BridgeTongue: recogniseTongue,
  StereoscopicBentTongue: recogniseTongue,
  StraightNailPost: recognisePost,
  StraightNailPostWithEdge: recognisePost,
  ClampNailPost: recognisePost,
  ClampNailPostWithEdge: recognisePost,
}

/** The measures of a part, and from where its views are drawn. */
export function recognisePart(type: PartType, solids: readonly TSolid[]): AttachmentApiRes | undefined {
  return solids.length ? recognisers[type]?.(solids, type) : undefined
}
