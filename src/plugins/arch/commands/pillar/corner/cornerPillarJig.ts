/*
 * Places a new corner pillar or edits an existing one. For a new one, the pointer picks a corner
 * and a click opens the panel; an existing one skips the pick and opens the panel at once. From
 * there both ways are the same: each change in the panel replaces the current pillar, refreshes
 * picture and preview, and Enter or the panel's own end hands over the result. Walls or a pillar
 * erased meanwhile cancel the jig.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseDlgJig, type DlgHandle } from '#commands/framework/panels/panelJigs.ts'
import { tell } from '#common/program/notify.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { DbCustomCornerPillar } from '../../../objects/pillar/cornerPillar.ts'
import type { CornerPillarProps, PillarLeg } from '../../../objects/pillar/geoCornerPillar.ts'
import { linkedWall } from '../../../objects/wall/links.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { wallNear, whyNoWall } from '../../openings/hostWalls.ts'
import { armsNear, cornerLegs, extraLengths, type WallArm } from './cornerLegs.ts'
import { cornerPicture } from './cornerPicture.ts'

export interface CornerPillarResult {
  pillarAttrs: CornerPillarProps
  /**
   * Set when an existing pillar is edited; without it the result is a new pillar.
   */
  updatePillar?: DbCustomCornerPillar
}

const PICK = 0
/**
 * Handed over where 0 brings the pillar back, so the scale counts how far it is faded out.
 */
const HIDDEN = 100

/** A click at a corner shows the pillar that fills it; the panel shapes its legs until Enter. */
export class CornerPillarJig extends BaseDlgJig<CornerPillarResult> {
  private edited?: DbCustomCornerPillar
  private arms: WallArm[] = []
  private pillar?: CornerPillarProps
  /** The legs as they were when the panel opened: one of no length has no direction. */
  private opening: readonly PillarLeg[] = []
  private panel?: DlgHandle
  private unlisten?: () => void

  override onPrepare(): void {
    const { attrs, drawing } = this
    // Anything but a corner pillar, or nothing at all, leaves the jig at its first stage, where a
    // corner is picked.
    const edited = attrs.entity ?? drawing.getObject(attrs.entityId)
    if (!(edited instanceof DbCustomCornerPillar)) return
    if (edited.locked) {
      tell('tips.select.locked', {}, 'warning')
      this.cancel()
      return
    }
    const { position, wallIds } = edited.customedProps
    this.edited = edited
    this.arms = wallIds.flatMap((id) => {
      // The wall itself comes first among the arms near the corner, so the slice keeps its own arm
      // and drops its neighbours, which have their turn through their own ids. An id without a
      // wall is passed over.
      const wall = linkedWall(edited, id)
      return wall ? armsNear(wall, position).slice(0, 1) : []
    })
    // The pick never stops in this case, so the panel has to be opened here.
    this.initialStage = PICK + 1
    this.open(edited.customedProps)
  }

  private open(pillar: CornerPillarProps): void {
    this.pillar = pillar
    this.opening = pillar.dataArray
    const extraDis = extraLengths(pillar.dataArray)
    // The panel gets a copy, so whatever it does to its data can't alter the pillar held here.
    const params = { imgSrc: this.picture(pillar), cornerPillarCustomProps: structuredClone(pillar), extraDis }
    this.panel = this.showDlg('DRAW_CORNER_PILLAR', { params }, (type, data) => {
      // A change that carries 'end' finishes, any other change carries new values, and any other
      // message cancels unless the jig has already stopped.
      if (type === 'change' && data === 'end') this.finish()
      else if (type === 'change') this.take(data)
      else if (this.isRunning) this.cancel()
    })
    this.unlisten = this.drawing.events.onDestroyEntity.addEventListener(() => this.seeWhatIsLeft())
    this.show()
  }
  private picture(pillar: CornerPillarProps): string {
    return cornerPicture(this.drawing, this.arms, pillar)
  }

  /** A colleague may erase the pillar, or the walls of the corner. */
  private seeWhatIsLeft(): void {
    const { edited, arms } = this
    // While editing only the pillar itself counts, as it can do without its walls; a new one needs
    // every wall of its corner.
    const isGone = edited ? edited.isDestroyed() : arms.some(({ wall }) => wall.isDestroyed())
    if (!this.isRunning || !isGone) return
    tell(edited ? 'tips.selectionErased' : 'arch.fittings.wallGone', {}, 'warning')
    this.cancel()
  }

  private take({ material, dataArray }: Pick<CornerPillarProps, 'material' | 'dataArray'>): void {
    const { pillar } = this
    if (!pillar) return
    // Legs are matched by index and keep their start at the corner. Where the panel sends no end
    // or width, the old value stays.
    const legs = pillar.dataArray.map((leg, i) => ({
      ...leg,
      endPoint: dataArray[i]?.endPoint ?? leg.endPoint,
      width: dataArray[i]?.width ?? leg.width,
    }))
    this.pillar = { ...pillar, material, dataArray: legs }
    // Directions come from the legs at opening, since one shortened to nothing has none, while
    // widths are the new ones. With two legs at right angles, widening the second from 200 to 300
    // raises the extra length of the first from 100 to 150.
    const extraDis = extraLengths(this.opening.map((leg, i) => ({ ...leg, width: legs[i].width })))
    this.panel?.update?.({ imgSrc: this.picture(this.pillar), extraDis })
    this.show()
  }
  private show(): void {
    const { pillar: customedProps, drawing, edited, view } = this
    // The pillar in the drawing is hidden while its preview stands in the same place.
    if (edited) view.onSetModelRenderOpacity(edited, HIDDEN)
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.PILLAR, drawing)
    const look = { layerId, color: 'ByLayer', lineType: 'ByLayer', parent_id: drawing.id }
    this.setPreviewEntity('pillar', { typeName: ArchType.CORNER_PILLAR, ...look, customedProps })
  }
  private finish(): void {
    const { pillar, edited: updatePillar } = this
    // Legs shortened to nothing are dropped only now, so that until then they can be lengthened
    // again. If none is left, a hint appears and the jig goes on.
    const dataArray = pillar?.dataArray.filter(({ startPoint, endPoint }) => !samePoint(startPoint, endPoint))
    if (pillar && dataArray?.length) this.end({ pillarAttrs: { ...pillar, dataArray }, updatePillar })
    else this.setHint(this.text('arch.cornerPillar.noLegs'))
  }

  override onStartStage(stage: number): void {
    const isPick = stage === PICK
    this.setIsUseSnapControls(false)
    this.setCursor(isPick ? 'cross' : undefined)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: isPick })
    this.setMessage(this.text(isPick ? 'arch.cornerPillar.pickCorner' : 'arch.cornerPillar.shape'))
  }

  private legsAt(point: Point): Pick<CornerPillarProps, 'position' | 'dataArray'> | undefined {
    const wall = wallNear(this.drawing, point, this.view.getSelectRect(point).width)
    // Kept beyond this call: the panel's picture is drawn from these arms, and their walls are
    // watched for erasure.
    this.arms = wall ? armsNear(wall, point) : []
    return wall && cornerLegs(this.arms)
  }
  override onUpdate(stage: number): void {
    const point = stage === PICK && this.acquirePoint()?.point
    if (!point) return
    const legs = this.legsAt(point)
    const look = {
      drawingRatio: this.editor.systemSetting.globalScale,
      hatchAngle: this.view.coordinate.currentRotate,
    }
    // Undefined away from a wall, which also clears the preview and stops a click from going
    // further.
    this.pillar = legs && { ...DbCustomCornerPillar.defaultProps, ...legs, ...look }
    if (this.pillar) this.show()
    else this.setPreviewEntity('pillar')
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage !== PICK) return source === 'enter'
    if (source !== 'click') return false
    if (!this.pillar) this.setHint(this.text(whyNoWall(this, this.acquirePoint()?.point, 'arch.cornerPillar.noCorner')))
    return this.pillar !== undefined
  }
  override onStopStage(stage: number): void {
    if (stage !== PICK) this.finish()
    else if (this.pillar) this.open(this.pillar)
  }

  override cleanup(): void {
    // Neither the listener nor an edited pillar need exist, as the jig can end before the panel
    // opens.
    this.unlisten?.()
    if (this.edited) this.view.onSetModelRenderOpacity(this.edited, 0)
    super.cleanup()
  }
}
