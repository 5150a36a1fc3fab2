import type { SolidModel } from '#common/protocol/solids.ts'
import { box, plateWithHole } from './basic.ts'
import { aluminiumAlloyBracket, aluminiumAlloyBracketWithNuts, bracketWithHoles, bracketWithNut } from './brackets.ts'
import { fitting } from './fitting.ts'
import { sampleHall, type TiledModel } from './hall.ts'
import { clampNailPost, clampNailPostWithEdge, straightNailPost, straightNailPostWithEdge } from './nailPosts.ts'
import { squareSpacer, trapezoidalSpacer, triangularSpacer } from './spacers.ts'
import { bridgeTongue, stereoscopicBentTongue, tTongue } from './tongues.ts'

/** Models in space for a new data folder, and for tests. Parts that recognition knows stand under the name of their type. */
export const sampleModels: Record<string, () => SolidModel> = {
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

/** Those that are too large to come at once. */
export const tiledModels: Record<string, () => TiledModel> = { SampleHall: sampleHall }
