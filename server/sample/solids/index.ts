import type { SolidModel } from '#common/protocol/solids.ts'
import { box, plateWithHole } from './basic.ts'
import { aluminiumAlloyBracket, aluminiumAlloyBracketWithNuts, bracketWithHoles, bracketWithNut } from './brackets.ts'
import { atOnce, type Design, describe, type Steps } from './describe.ts'
import { fitting } from './fitting.ts'
import { hallInSteps, type TiledModel } from './hall.ts'
import { clampNailPost, clampNailPostWithEdge, straightNailPost, straightNailPostWithEdge } from './nailPosts.ts'
import { squareSpacer, trapezoidalSpacer, triangularSpacer } from './spacers.ts'
import { bridgeTongue, stereoscopicBentTongue, tTongue } from './tongues.ts'

/** Models in space for a new data folder. Parts that recognition knows stand under the name of their type. */
export const sampleDesigns: Record<string, () => Design> = {
  Fitting: fitting,
  BracketWithHoles: bracketWithHoles,
  BracketWithNut: bracketWithNut,
  AluminiumAlloyBracket: aluminiumAlloyBracket,
  AluminiumAlloyBracketWithNuts: aluminiumAlloyBracketWithNuts,
  TTongue: tTongue,
  StereoscopicBentTongue: stereoscopicBentTongue,
  BridgeTongue: bridgeTongue,
  SquareSpacer: squareSpacer,
  TrapezoidalSpacer: trapezoidalSpacer,
  TriangularSpacer: triangularSpacer,
  StraightNailPost: straightNailPost,
  StraightNailPostWithEdge: straightNailPostWithEdge,
  ClampNailPost: clampNailPost,
  ClampNailPostWithEdge: clampNailPostWithEdge,
  Box: box,
  PlateWithHole: plateWithHole,
}

/** The same for whoever has nobody else to serve. */
export const sampleModels: Record<string, () => SolidModel> = Object.fromEntries(
  Object.entries(sampleDesigns).map(([key, design]) => [key, () => atOnce(describe(design()))]),
)

/** Those that are too large to come at once. */
export const tiledModels: Record<string, () => Steps<TiledModel>> = { SampleHall: hallInSteps }
