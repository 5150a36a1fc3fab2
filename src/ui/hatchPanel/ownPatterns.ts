import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import { DbHatch } from '#database/entities/hatch/hatch.ts'
import type { DbHatchPattern } from '#database/entities/hatch/hatchPattern.ts'
import { isStyleNamed } from '#database/styles/tables.ts'

export const ownPatterns = (drawing: DbDrawing): DbHatchPattern[] =>
  [...drawing.getHatchPatternMap().values()] as DbHatchPattern[]

/** Hatches in the drawing, on its sheets and in its blocks. Old ones know their pattern only by its name. */
export function isPatternUsed(drawing: DbDrawing, pattern: DbHatchPattern): boolean {
  if (isStyleNamed(drawing, pattern)) return true
  const spaces = [drawing, ...drawing.layouts, ...(drawing.extracts as DbExtract[])]
  return spaces.some((space) =>
    space
      .entities()
      .some(
        (one) => one instanceof DbHatch && !one.attrs.hatchPatternId && one.attrs.patternName === pattern.attrs.name,
      ),
  )
}

/** False when a hatch still needs it. */
export function deletePattern(drawing: DbDrawing, view: ViewHost, pattern: DbHatchPattern): boolean {
  if (isPatternUsed(drawing, pattern)) return false
  void commitChanges({ drawing, view }, 'deleteHatchPattern', [pattern], (transaction) =>
    transaction.destroyEntity(pattern),
  )
  return true
}
