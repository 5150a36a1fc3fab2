/*
 * Builds the preview entities of a whole stair in section from its parameters and a pointer
 * position. Flights come first, then the panels beside them; both are then joined, and rails and
 * hatches are derived from the result. The returned list runs from the bottom of the drawing to
 * the top, and each piece carries its layer purpose so that a caller can choose the layer again
 * when storing it.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { topOf } from '../../../objects/stairs/section/profile.ts'
import type { Segment } from '../../../objects/stairs/section/rail.ts'
import type { DbSectionPart } from '../../../objects/stairs/section/sectionPart.ts'
import { isCutFlight } from '../../../objects/stairs/section/sectionProps.ts'
import { StairHatchUtil } from '../../../objects/stairs/section/stairHatch.ts'
import type { LayerTranslateKey } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { RailingUtil } from '../../../objects/stairs/section/railings.ts'
import { flightsOf, footOf, panelsOf, type SectionParams } from './sectionParams.ts'

const SMALLEST_SCALE = 10
const USUAL_SCALE = 50

export interface SectionPiece {
  purpose: LayerTranslateKey
  entity: DbEntity
}
type Part = DbSectionPart<any>

/**
 * All that a stair in section is made of, in the order in which it is drawn. `angle` is that of the user's axes, along
 * which it stands upright.
 */
export function sectionPieces(
  drawing: DbDrawing,
  params: SectionParams,
  pointer: Point,
  layerOf: (purpose: LayerTranslateKey) => string,
  angle = 0,
): SectionPiece[] {
  const piece = (purpose: LayerTranslateKey, typeName: string, attrs: EntityAttrs): SectionPiece => {
    const look = { parent_id: drawing.id, layerId: layerOf(purpose), color: 'ByLayer', lineType: 'ByLayer' }
    return { purpose, entity: drawing.createPreviewEntity(typeName, { ...look, ...attrs }) }
  }
  // The pointer holds the chosen base point, so the foot is worked out before the flights are
  // laid.
  const flights = flightsOf(params, footOf(params, pointer), layerOf('BUILDING_SECTION_SURFACE'))
  const steps = flights.map((customedProps) =>
    piece(
      isCutFlight(customedProps) ? 'BUILDING_SECTION_STAIRCASE' : 'BUILDING_STANDING_STAIRCASE',
      ArchType.SECTION_STAIRCASE,
      { customedProps },
    ),
  )
  const panels = panelsOf(params, flights).map(({ props, at }) => {
    const panel = piece('BUILDING_SECTION_FLOOR', ArchType.SECTION_PANEL, { customedProps: props })
    // Panels and flights share the index at, which holds because steps has one piece per flight in
    // the same order.
    const flight = steps[at].entity as Part
    ;(panel.entity as Part).setConnectEntities([flight])
    // Tells the two panels of a lone flight apart, since both have the same index.
    return { ...panel, isAbove: props.position.y === topOf(flights[at]).y, at }
  })
  for (const [i, { entity }] of steps.entries()) {
    const panelAt = (isAbove: boolean) => panels.find((panel) => panel.at === i && panel.isAbove === isAbove)
    // First what lies at the foot, then what lies at the top. A neighbouring flight goes before a
    // panel, and a place with neither stays undefined, so the order of the two is kept.
    const beside = [steps[i - 1] ?? panelAt(false), steps[i + 1] ?? panelAt(true)]
    // Cut flights aren't joined from their side; seen ones are joined to what lies beside them.
    if (!isCutFlight(flights[i])) (entity as Part).setConnectEntities(beside.map((one) => one?.entity) as DbEntity[])
  }

  const [railPoints, armsPoints] = [RailingUtil.getRailings(params, flights), RailingUtil.getArmrests(params, flights)]
  // Rails and armrests are put together into one list of segments, and the split gets it along
  // with both original groups.
  const lines = [...railPoints, ...armsPoints].flat()
  const { railings, armrests } = RailingUtil.splitRailingsAndArms(params, lines, railPoints, armsPoints)
  const drawLine = (purpose: LayerTranslateKey) => (line: Segment) => {
    const [{ x: x1, y: y1 }, { x: x2, y: y2 }] = line
    return piece(purpose, 'line', { x1, y1, x2, y2 })
  }

  const parts = [...panels.map(({ purpose, entity }) => ({ purpose, entity })), ...steps]
  // A scale under 10 is replaced by 50, not raised to 10: 5 gives 50, while 10 stays.
  const scale = params.hatchScale < SMALLEST_SCALE ? USUAL_SCALE : params.hatchScale
  const hatches = params.hasHatch
    ? parts.flatMap(({ entity }) => StairHatchUtil.stairRelateHatches(entity, scale) ?? [])
    : []
  // Seen flights lie behind the cut ones, and hatches below everything, where they are in nobody's way.
  const isSeen = ({ purpose }: SectionPiece) => purpose === 'BUILDING_STANDING_STAIRCASE'
  // The order of this list is the order of drawing, so moving a group changes what covers what.
  const pieces = [
    ...hatches.map(({ typeName, ...attrs }) => piece('BUILDING_SECTION_SURFACE', typeName, attrs)),
    ...parts.filter(isSeen),
    ...parts.filter((part) => !isSeen(part)),
    ...railings.map(drawLine('BUILDING_STANDING_RAILING')),
    ...armrests.map(drawLine('BUILDING_STANDING_HANDRAILS')),
  ]
  // Everything is built upright and turned at the end, about the pointer, so the held base point
  // stays in place. Entities that can't rotate are left as they are.
  if (angle) for (const { entity } of pieces) entity.rotate?.(angle, pointer)
  return pieces
}
