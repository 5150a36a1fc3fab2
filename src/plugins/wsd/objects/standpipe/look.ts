/*
 * Derives a standpipe's material and both radii from its system's pipeline settings.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { smallCircle } from '#plugins/shared/standpipe/style.ts'
import { getPipelineProps } from '../../settings/pipelineSetting.ts'

/** What the setting says of the standpipes of a system. */
export function standpipeLook(system: string, drawing: DbDrawing) {
  // Each default steps in for a missing value, and all three if the system has no settings.
  const {
    indoorPipe: material = '',
    verticalPipeStyle = 'single',
    verticalRadius: radius = 1.5,
  } = getPipelineProps(system, drawing) ?? {}
  return { material, radius, radiusOfSmallCircle: smallCircle(verticalPipeStyle, radius) }
}
