import type { StageClass } from '../../framework/stages/loopStage.ts'
import * as arc from './arcStages.ts'
import type { PolylineJig } from './polylineJig.ts'
import * as line from './stages.ts'

/** The ways of giving a segment, by the name under which keywords lead to them. */
export const stageClasses: Readonly<Record<string, StageClass<PolylineJig, line.PolylineChildStage>>> = {
  line: line.PolylineChildStageLine,
  length: line.PolylineChildStageLineLength,
  full: line.PolylineChildStageWidth,
  half: line.PolylineChildStageHalfWidth,
  arc: arc.PolylineChildStageArc,
  '3p': arc.PolylineChildStageArc3P,
  angle: arc.PolylineChildStageArcAngle,
  center: arc.PolylineChildStageArcCenter,
  direction: arc.PolylineChildStageArcDirection,
  radius: arc.PolylineChildStageArcRadius,
}
