/*
 * Takes two points, previews the beam between them and commits it to the drawing. Each pointer
 * update stores a point, and the attributes derived from both points and the panel feed the
 * preview as well as the temporary beam that is tested and handed over. A step ends only on a
 * click or typed value, and the second one also requires that no equal beam covers the whole way.
 * The command then writes a new entity from that temporary beam and begins again.
 */
import { startAgain } from '#commands/draw/startAgain.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { leftOf } from '#plugins/shared/joints/doubled.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { LocalStorageKey, StructureObjectNameEnum } from '../../names.ts'
import { type DbBeam, isDbBeam } from '../../objects/beam/beam.ts'
import { type BeamLook, beamFields } from '../../objects/beam/fields.ts'
import { findLayerIdByFunction } from '../../settings/layers.ts'
import { detailRatio } from '../../shared/detailRatio.ts'
import { beamLayer } from './beamLayer.ts'

interface NewBeam {
  /** Not in the drawing yet. */
  creatBeam: DbBeam
}

/** Dashes as long on paper at any ratio. A drawing with a scale for all of them has found its own. */
function dashScale(drawing: DbDrawing): number {
  // A scale of zero or none counts as 1, which also keeps the division below from failing. With a
  // ratio of 100 and a scale of 0.5 the result is 0.2 * 100 / 0.5 = 40.
  const ltscale = drawing.systemVariable.ltscale || 1
  return ltscale > 1 ? 1 : (DASHES * detailRatio(drawing)) / ltscale
}
const DASHES = 0.2

/** Whether its like lies along all of its way already. */
function isLaid(beam: DbBeam): boolean {
  const near = entitiesHere(beam.drawing, expandBbox(beam.axis.getBbox(), JOINT))
  // Beams that are near but not alike, such as one of another width, do not count as cover.
  const alike = near.filter((one): one is DbBeam => isDbBeam(one) && one.isOneWith(beam))
  // What remains of the axis once the like ones are taken away decides: a single uncovered piece
  // is enough to allow the beam.
  return !leftOf(
    beam.axis,
    alike.map(({ axis }) => axis),
  ).length
}

/** Two points; width and kind stand in the panel. */
class DrawBeamJig extends ParamsJig<BeamLook, NewBeam> {
  readonly fields = beamFields
  private from?: Point
  private to?: Point

  protected override get storageKey(): string {
    return LocalStorageKey.drawBeamParams
  }
  override onPrepare(): void {
    super.onPrepare()
    this.maxStage = 2
  }
  override onStartStage(stage: number): void {
    this.view.snapUtil.enableSnapOptions?.([OsnapEnum.nearest])
    this.setUserInputControls({ PressEnterToCancelJig: true })
    // The first point serves as the base for acquiring the second; the first step has none.
    this.startPos = stage ? this.from : undefined
    this.setMessage(this.text(stage ? 'structure.beam.endPoint' : 'structure.beam.startPoint'))
  }
  private get attrsOfBeam() {
    // Gives nothing until both points exist and differ, so a beam without length is neither
    // previewed nor created.
    const { from: start, to: end, params } = this
    if (!start || !end || samePoint(start, end)) return undefined
    return { lineTypeScale: dashScale(this.drawing), customedProps: { ...params, start, end } }
  }
  override onUpdate(stage: number): void {
    const point = this.acquirePoint(this.startPos)?.point
    if (stage === 0) this.from = point
    else this.to = point
    const beam = this.attrsOfBeam
    this.setPreviewEntity('beam', beam && { typeName: StructureObjectNameEnum.Beam, lineType: 'ByLayer', ...beam })
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const isGiven = source === 'click' || this.values.typed !== undefined
    // The first step needs only a point; the checks on the beam itself wait for the second.
    if (!isGiven || !stage) return isGiven && Boolean(this.from)
    // Read once into a local, since the getter creates another temporary entity on every access.
    const { newBeam } = this
    const isThere = newBeam && isLaid(newBeam)
    if (isThere) this.setHint(this.text('structure.beam.isThere'))
    return Boolean(newBeam) && !isThere
  }
  private get newBeam(): DbBeam | undefined {
    const beam = this.attrsOfBeam
    return beam && this.drawing.createTempEntity<DbBeam>(StructureObjectNameEnum.Beam, beam)
  }
  override onStopStage(stage: number): void {
    const { newBeam: creatBeam } = this
    // Leaving the first step must not end the jig, so stage 0 is passed over.
    if (stage && creatBeam) this.end({ creatBeam })
  }
}

/** The beams that it meets are parted and joined in the same step. */
export default class DrawBeamCmd extends BaseCmd<NewBeam> {
  override initJig(attrs: this['attrs']) {
    return new DrawBeamJig(attrs)
  }
  override onEnd(made?: NewBeam): void {
    // A jig that ends without a beam changes nothing and does not start the command again.
    if (!made) return
    const { drawing } = this
    const { customedProps } = made.creatBeam
    const { lineTypeScale } = made.creatBeam.attrs
    const committed = commitChanges(this, 'DrawBeamCmd', [], (transaction) => {
      // The layer follows the kind and line style chosen in the panel, and its id overrides any
      // that the general attributes bring, as it is spread later.
      const layerId = findLayerIdByFunction(beamLayer(customedProps), drawing, transaction)
      transaction.newEntity(StructureObjectNameEnum.Beam, {
        ...newEntityAttrs(drawing),
        layerId,
        lineTypeScale,
        customedProps,
      })
    })
    startAgain(this, {}, committed)
  }
}
