/*
 * Collects the axes to number and previews the result. For several axes, clicks set `first`, then
 * `last` and `family` through `gather`, then go to `takeOut`, until Enter submits; in single mode
 * one click submits. What will be placed is derived in `build` from these fields and the params,
 * and both the preview and the submission use it, so they agree. Steps lead back to stage 0, where
 * `onStartStage` chooses the message from the fields.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, negate } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, endPoint, leaving } from '#plugins/shared/joints/axis.ts'
import { axisTest } from '../../../shared/axisLayers.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import type { Placed } from '../../shared/archCmd.ts'
import { axisRecord } from '../axisRecord.ts'
import { numbersFrom } from '../numbers/counting.ts'
import { axisDimensionFields, type AxisDimensionParams } from './axisDimensionParams.ts'
import { type Look, lookIn, rowOf, singleOf } from './axisRow.ts'
import { type AxisFamily, axisOn, type Ends, familyBetween, isParallel } from './family.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

interface Picked {
  entity: DbEntity
  axis: Axis
  /**
   * Decides which end is meant: `numbersOfEnd` takes the nearer one, and `familyBetween` gets the
   * point of the first pick.
   */
  at: Point
}

/** What is placed, once it is known which styles it is written in. */
export type Build = (look: Look) => Placed[]

/**
 * The first and the last axis of a family, then those between them are numbered with Enter; a click takes one of them out.
 * Or each click numbers the end of one axis.
 */
export class AxisDimensionJig extends ParamsJig<AxisDimensionParams, Build> {
  readonly fields = axisDimensionFields
  protected override readonly panelKey = 'AXIS_DIMENSION'
  private first?: Picked
  /**
   * Kept only so that Enter can check that its entity still exists.
   */
  private last?: Picked
  private family?: AxisFamily
  /**
   * Compared by identity with the members of `family.axes`, so a clicked axis is looked up with
   * `axisOn` before it goes in here.
   */
  private readonly left = new Set<Ends>()
  private hovered?: Picked

  private get isSingle(): boolean {
    return this.params.type === 'single'
  }

  // ----- what is asked -----

  override onStartStage(): void {
    const { family, first } = this
    this.setIsUseSnapControls(false)
    this.setCursor('rect')
    this.setUserInputControls({
      ...{ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: !family },
    })
    const step = this.isSingle ? 'pickOne' : family ? 'takeOut' : first ? 'pickLast' : 'pickFirst'
    this.setMessage(this.text(`arch.axisDimension.${step}`))
  }

  private forget(): void {
    this.first = undefined
    this.last = undefined
    this.family = undefined
    this.left.clear()
    this.show()
    this.resetStage(0)
  }

  protected override onParamsChanged(): void {
    if (!this.isRunning) return
    // Picks made for a family mean nothing to a single numbering and are dropped. Other changes
    // keep them and only refresh the preview and the message.
    if (this.isSingle) this.forget()
    else {
      this.show()
      this.resetStage(0)
    }
  }

  // ----- axes under the pointer -----

  private axisAt(at: Point | undefined): Picked | undefined {
    if (!at) return undefined
    const isAxis = axisTest(this.drawing)
    const entity = this.view
      .getSelectUtil()
      .setRequireEditable(false)
      .setFilterFunction((one) => one.typeName !== ObjectNameEnum.Circle && isAxis(one))
      .getEntityByPos(at)
    const axis = (entity as (DbEntity & { toGeo(): unknown }) | undefined)?.toGeo()
    return entity && (axis instanceof GeoLine || axis instanceof GeoArc) ? { entity, axis, at } : undefined
  }

  override onUpdate(): void {
    this.acquirePoint()
    // Kept for the click that follows: `canMoveToNextStage` and `onStopStage` read it and don't
    // search again.
    this.hovered = this.axisAt(this.mousePos)
    const look = { color: DEFAULT_COLOR.previewColor }
    this.setPreviewEntity('hovered', this.hovered && { ...axisRecord(this.hovered.axis), ...look })
    // In single mode the numbers follow the pointer; a family's numbers change only with a step or
    // a parameter.
    if (this.isSingle) this.show()
  }

  // ----- what is shown -----

  private get look(): Look {
    const { drawing, editor, view } = this
    return lookIn(drawing, symbolRatio({ drawing, editor }), view.coordinate.currentRotate)
  }

  private numbersOfEnd({ axis, at }: Picked, look: Look): Placed[] {
    // An axis from 0, 0 to 0, 5000 clicked at 0, 100 is 100 from its start and 4900 from its end,
    // so the start is numbered. At equal distances it is the end.
    const end = distance(at, axis.start) < distance(at, axis.end) ? 'start' : 'end'
    return singleOf(this.drawing, endPoint(axis, end), negate(leaving(axis, end)), this.params, look)
  }

  private get build(): Build | undefined {
    const { family, first, hovered, params, drawing, left } = this
    if (this.isSingle) return hovered && ((look) => this.numbersOfEnd(hovered, look))
    // Looked up in the whole family, so the reference remains even when the first axis itself is
    // taken out.
    const reference = family && first && axisOn(family, first.axis.start)
    const axes = family?.axes.filter((axis) => !left.has(axis)) ?? []
    if (!family || !reference || !axes.length) return undefined
    const start = params.multipleStartNum.trim() || (family.isLevel ? 'A' : '1')
    // Counts the remaining axes only: with one of three taken out, two numbers are made and no gap
    // is left for it.
    const numbers = numbersFrom(start, axes.length, params.multipleRule)
    return (look) => rowOf(drawing, { ...family, axes }, numbers, reference, params, look)
  }

  private show(): void {
    const { build, drawing, family, first, left } = this
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.AXIS_DIMENSION, drawing)
    // Defaults for the preview; attributes that a record brings itself win, since they are spread
    // later.
    const look = { layerId, color: DEFAULT_COLOR.byLayer, lineType: 'ByLayer', parent_id: drawing.id }
    this.setPreviewEntities(
      'numbers',
      (build?.(this.look) ?? []).map((record) => ({ ...look, ...record })),
    )
    const taken = family?.axes.filter((axis) => !left.has(axis)) ?? (first ? [[first.axis.start, first.axis.end]] : [])
    const color = DEFAULT_COLOR.previewColor
    this.setPreviewEntities(
      'axes',
      taken.map(([start, end]) => ({ ...axisRecord(new GeoLine(start, end)), color })),
    )
  }

  // ----- steps -----

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Enter doesn't pass through here as a step; it is handled in `onEnterEmpty`.
    if (source !== 'click') return false
    if (!this.hovered) this.setHint(this.text('arch.axisDimension.noAxis'))
    return !!this.hovered
  }

  override onStopStage(): void {
    const { hovered, first } = this
    if (!hovered) return
    if (this.isSingle) void this.submit(this.build)
    else if (this.family) this.takeOut(this.family, hovered)
    else if (!first) {
      this.first = hovered
      this.show()
    } else if (!this.gather(first, hovered)) return
    // Not reached after a refused `gather`, because `forget` has already reset the stage there.
    this.resetStage(0)
  }

  private takeOut(family: AxisFamily, { axis }: Picked): void {
    const known = axisOn(family, axis.start)
    if (!known) return
    // `delete` tells whether the axis was out already, so a second click on it brings it back.
    if (!this.left.delete(known)) this.left.add(known)
    this.show()
  }

  private gather(first: Picked, last: Picked): boolean {
    const [a, b] = [first.axis, last.axis]
    // Clicking the same entity twice is refused too, and so are arcs.
    const isFamily = first.entity !== last.entity && a instanceof GeoLine && b instanceof GeoLine && isParallel(a, b)
    if (!isFamily) {
      this.forget()
      this.setHint(this.text('arch.axisDimension.notParallel'))
      return false
    }
    this.last = last
    this.family = familyBetween(this.drawing, a, b, first.at, this.view.coordinate.currentAngle)
    this.show()
    return true
  }

  override onEnterEmpty(source?: StepSource): void {
    // Read before `forget` clears the fields that `build` is derived from; the function keeps the
    // axes it was made with.
    const { build, first, last } = this
    if (!this.family || this.isSingle) {
      super.onEnterEmpty(source)
      return
    }
    // Somebody else may have erased them meanwhile.
    const isThere = [first, last].every((picked) => picked && !picked.entity.isDestroyed())
    // With all axes taken out there is no `build`, and Enter only starts over.
    if (build && isThere) void this.submit(build)
    this.forget()
    if (!isThere) this.setHint(this.text('arch.axisDimension.gone'))
    // A typed beginning counts for one numbering.
    else if (this.params.multipleStartNum) this.changeParams({ multipleStartNum: '' })
  }
}
