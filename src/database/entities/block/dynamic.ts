/*
 * Finds out which entities a dynamic block shows in the chosen states. visibilitiesOf picks the
 * visibility parameters and gives each the position of its grip; entitiesOfStates collects the
 * identifiers listed for the chosen states and copies the matching entities for the block that
 * shows them. A missing dynamic block, or one without such parameters, gives an empty list.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbBaseExtract } from './definition.ts'

/** Blocks that show one of several states, such as a door seen from either side. */

export interface VisibilityParameter {
  type: 'VisibilityParameter'
  name: string
  gripNodeId?: string | number
  basePoint?: Point
  /** Identifiers of the entities that a state shows. */
  visibilities: Record<string, string[]>
}

interface GripNode {
  type?: string
  id?: string | number
  nodeId?: string | number
  basePoint?: Point
}

type Parameter = VisibilityParameter | GripNode
type Dynamic = DbBaseExtract & { getDynamicParameters?(): Parameter[]; getDynamicEntities?(): DbEntity[] }

export const CHOSEN_STATES = 'ACAD_ENHANCEDBLOCK_DIC'

export const dynamicBlockOf = (drawing: DbDrawing, id: string | undefined): Dynamic | undefined =>
  (drawing.getObject(id) ?? drawing.getSymbol(id)) as Dynamic | undefined

const parametersOf = (block: Dynamic): Parameter[] => {
  const listed = block.getDynamicParameters?.() ?? block.attrs.customedProps?.ACAD_ENHANCEDBLOCK
  // The parameters may come as a list or as an object, of which only the values count.
  return Array.isArray(listed) ? listed : Object.values(listed ?? {})
}

const isVisibility = (parameter: Parameter): parameter is VisibilityParameter =>
  parameter.type === 'VisibilityParameter'

export interface VisibilityChoice extends VisibilityParameter {
  /** Where its grip stands in the block. */
  grip: Point
}

export function visibilitiesOf(block: Dynamic | undefined): VisibilityChoice[] {
  const parameters = block ? parametersOf(block) : []
  return parameters.filter(isVisibility).map((parameter) => {
    const node = parameters.find((p): p is GripNode => {
      const { id, nodeId } = p as GripNode
      // Without the test for undefined, a parameter that names no grip would match the first one
      // that has neither nodeId nor id.
      return parameter.gripNodeId !== undefined && (nodeId ?? id) === parameter.gripNodeId
    })
    return { ...parameter, grip: node?.basePoint ?? parameter.basePoint ?? { x: 0, y: 0 } }
  })
}

/** Copies of the entities that the chosen states show. */
export function entitiesOfStates(
  dynamic: Dynamic | undefined,
  block: DbBaseExtract,
  states: Record<string, string> = {},
): DbEntity[] {
  const parameters = visibilitiesOf(dynamic)
  if (!dynamic || !parameters.length) return []
  // With states { Side: "left" } and visibilities { left: ["a", "b"] }, a and b are shown. Several
  // parameters add up, and an unknown state adds nothing.
  const shown = new Set(parameters.flatMap(({ name, visibilities }) => visibilities[states[name]] ?? []))
  const all = dynamic.getDynamicEntities?.() ?? dynamic.entities()
  return all
    .filter((entity) => shown.has(entity.selId))
    .map((entity) => {
      // Cloned first, because the new owner and status must not reach the dynamic block's own
      // entities.
      const copy = entity.clone()
      copy.status = 'temp'
      copy.setParentId(block.selId, true)
      return copy
    })
}
