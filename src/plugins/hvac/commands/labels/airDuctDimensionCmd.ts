/*
 * Labels ducts, moves labels and deletes them, depending on the mode chosen in the panel. The jig
 * gathers the input in one stage that is restarted after each step: some modes begin with a
 * selection, the others with a point on a duct, and `picked` carries what was found over to a
 * second click. Each finished step is submitted as a `Labelling`, which the command turns into one
 * commit. There, new labels take their look from the drawing's duct settings.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { getLayerId } from '#database/layers/layers.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, midPoint, sub, unit } from '#geometry/base/vec.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import { DbWall } from '#plugins/arch/objects/wall/wall.ts'
import { leaving } from '#plugins/shared/joints/axis.ts'
import { readable } from '#plugins/shared/labels/lineLabel.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { isNamed } from '#plugins/shared/lines/contacts.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { type WallBeside, wallAt } from '#plugins/shared/placing/besideWalls.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { HvacType, DimensionPosition, LayerCategory, WsdDlgKeyEnum } from '../../names.ts'
import { type DbAirDuct, isDbAirDuct, isPtOnDuct } from '../../objects/ducts/airDuct.ts'
import { ductLayer } from '../../objects/ducts/look.ts'
import {
  type DbAirDuctDimension,
  type DuctLabelParams,
  type DuctLabelType,
  isDbAirDuctDimension,
} from '../../objects/labels/ductLabel.ts'
import { getAirDuctSetting } from '../../settings/ductSetting.ts'

/** What the command does with the ducts that it is shown. */
export const AirDuctDimensionType = {
  AutomaticDimension: 'automaticDimension',
  ArrowDimension: 'arrowDimension',
  DimensionReposition: 'dimensionReposition',
  LengthDimension: 'lengthDimension',
  DistanceToWall: 'distanceToWall',
  MultipleDimension: 'multipleDimension',
  DeleteDimension: 'deleteDimension',
} as const
type Mode = (typeof AirDuctDimensionType)[keyof typeof AirDuctDimensionType]
const mode = AirDuctDimensionType

interface Params {
  type: Mode
}
/** One step. */
interface Labelling {
  type: Mode
  /** Ducts, or ducts and labels. */
  dataSet: readonly DbEntity[]
  /** On the duct. */
  position?: Point
  /** Where the text goes, or on which side. */
  second?: Point
  /**
   * Set only for `DistanceToWall`; the label then stores the wall's id, and `second` no longer
   * places its text.
   */
  wall?: WallBeside
}

/**
 * The message keys are built from the mode values, such as
 * 'hvac.airDuctDimension.lengthDimension', so changing a value changes its key as well.
 */
const fields: readonly ParamField<Params>[] = [
  {
    ...{ field: 'type', message: 'word.type', kind: 'select', default: mode.AutomaticDimension },
    options: Object.values(mode).map((value) => ({ value, message: `hvac.airDuctDimension.${value}` })),
  },
]

const isWall = (entity: DbEntity): entity is DbWall => entity instanceof DbWall
/**
 * These modes start with a selection; the others start with a point that must lie on a duct.
 */
const selecting: ReadonlySet<Mode> = new Set([mode.AutomaticDimension, mode.DeleteDimension, mode.DimensionReposition])
/** What the second click says. */
const seconds: Partial<Record<Mode, string>> = {
  [mode.ArrowDimension]: 'hvac.airDuctDimension.textPlace',
  [mode.DimensionReposition]: 'hvac.airDuctDimension.textPlace',
  [mode.LengthDimension]: 'hvac.airDuctDimension.side',
  [mode.DistanceToWall]: 'hvac.airDuctDimension.wall',
}
/**
 * Every mode needs an entry here, since this is also the fallback when `seconds` has none.
 */
const firsts: Record<Mode, string> = {
  [mode.AutomaticDimension]: 'hvac.airDuctDimension.selectionSetAirDuct',
  [mode.DeleteDimension]: 'hvac.airDuctDimension.deleteDimensionTip',
  [mode.DimensionReposition]: 'hvac.airDuctDimension.pickLabel',
  [mode.MultipleDimension]: 'hvac.airDuctDimension.multipleDimensionTip',
  [mode.ArrowDimension]: 'hvac.airDuctDimension.multipleDimensionTip',
  [mode.LengthDimension]: 'hvac.airDuctDimension.pickDuct',
  [mode.DistanceToWall]: 'hvac.airDuctDimension.multipleDimensionTip',
}

/**
 * The box only narrows down the candidates and `isPtOnDuct` decides. Hidden and locked ducts are
 * passed over, and where ducts overlap the first one found is taken.
 */
const ductAt = (point: Point, drawing: DbDrawing): DbAirDuct | undefined =>
  entitiesHere(drawing, boxAbout(point, 1)).find(
    (one): one is DbAirDuct => isDbAirDuct(one) && one.display && !one.locked && isPtOnDuct(one, point),
  )

/** Labels ducts one after the other, as its panel says. */
class AirDuctDimensionJig extends ParamsJig<Params, Labelling> {
  readonly fields = fields
  protected override readonly panelKey: string = WsdDlgKeyEnum.AIR_DUCT_DIMENSION_PANEL
  /** What the first click has found. */
  private picked?: { entity: DbEntity; at: Point }

  private get type(): Mode {
    return this.params.type
  }
  /**
   * False as soon as something is picked, so moving a label begins with a selection and goes on
   * with a point.
   */
  private get isSelecting(): boolean {
    return !this.picked && selecting.has(this.type)
  }
  /**
   * A new mode may need other input, so a half-finished step is thrown away.
   */
  protected override onParamsChanged(): void {
    if (this.isRunning) this.again()
  }
  /**
   * Goes back to the start of the stage, either with a first pick to carry on from or, without an
   * argument, with nothing. `picked` is set before the reset because `onStartStage` reads it.
   */
  private again(picked?: { entity: DbEntity; at: Point }): void {
    this.picked = picked
    this.drawing.selectSet.reset()
    this.resetStage(0)
  }

  override onStartStage(): void {
    const { type, picked } = this
    const isOne = type === mode.DimensionReposition
    this.setCursor(this.isSelecting ? 'rect' : 'cross')
    this.startPos = picked?.at
    this.setUserInputControls({
      ...{ DrawAcquireInputLine: picked !== undefined, ReserveMessageOnly: this.isSelecting },
      PressEnterToCancelJig: !this.isSelecting,
    })
    // For a length label this gives 'pickDuct' on the first click and 'side' on the second.
    this.setMessage(this.text((picked && seconds[type]) ?? firsts[type]))
    if (!this.isSelecting) return
    void this.acquireSelectionSet([], undefined, {
      ...{ isReset: true, hideSelectedGripPoints: true, cancelWithoutSelection: true },
      ...(isOne && { onlySelectByClick: true, maxSelectionCount: 1 }),
      // Moving takes labels only, automatic labelling takes ducts only, and deleting takes both.
      filterFunction: (entity) =>
        (!isOne && isDbAirDuct(entity)) || (type !== mode.AutomaticDimension && isDbAirDuctDimension(entity)),
    })
  }
  override onUpdate(): void {
    if (!this.isSelecting) this.acquirePoint()
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { drawing, picked } = this
    if (this.isSelecting) {
      const count = drawing.selectSet.getSelectNum()
      // Moving a label goes on with the single pick; the other selecting modes gather entities
      // until Enter, and an empty selection doesn't count.
      return count > 0 && (source === 'enter' || this.type === mode.DimensionReposition)
    }
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    // The second click may fall anywhere, whereas the first has to hit a duct. Without a point the
    // stage goes on.
    if (!point || picked || ductAt(point, drawing)) return point !== undefined
    // `ductAt` passes over locked ducts, so a click on one gets this far; it is refused without
    // the hint about an invalid point.
    if (this.isLockedAt(isDbAirDuct)) return false
    this.addHistroy(this.text('noun.point.invalid'), { noRepeat: true })
    this.setHint(this.text('noun.point.invalid'))
    return false
  }

  override onStopStage(): void {
    const { type, drawing, picked } = this
    if (this.isSelecting) {
      // Copied because `again` resets the selection right after the submit.
      const dataSet = [...drawing.selectSet.data]
      if (type === mode.DimensionReposition) {
        this.again({ entity: dataSet[0], at: (dataSet[0] as DbAirDuctDimension).position })
        return
      }
      void this.submit({ type, dataSet })
      this.again()
      return
    }
    const point = this.acquirePoint()?.point as Point
    if (!picked) {
      const duct = ductAt(point, drawing) as DbAirDuct
      // The click can lie beside the axis, so the label is tied to its foot there: on a duct from
      // (0, 0) to (10, 0), a click at (4, 0.3) gives (4, 0).
      const at = footOnLine(duct.start, duct.end, point)
      // An entry in `seconds` is what makes a mode ask for a second click. `MultipleDimension` has
      // none and is done after one.
      if (seconds[type]) {
        this.again({ entity: duct, at })
        return
      }
      void this.submit({ type, dataSet: [duct], position: at })
      this.again()
      return
    }
    const wall = type === mode.DistanceToWall ? this.wallFor(picked.entity as DbAirDuct, point) : undefined
    if (type === mode.DistanceToWall && !wall) {
      // The duct stays picked, so only the wall has to be clicked again.
      this.again(picked)
      return
    }
    void this.submit({ type, dataSet: [picked.entity], position: picked.at, second: point, wall })
    this.again()
  }
  private wallFor(duct: DbAirDuct, point: Point): WallBeside | undefined {
    // The reach grows as the view's factor shrinks: 0.5 gives 24 and 4 gives 3. A factor of 0
    // counts as 1, which avoids dividing by zero.
    const reach = 12 / Math.abs(this.view.getTransformInActiveViewport().a || 1)
    const wall = wallAt(point, reach, { drawing: this.drawing, isWall })
    const way = unit(sub(duct.end, duct.start))
    // The cross product of two parallel directions is about 0, and `Math.abs` makes it irrelevant
    // which way the wall or the duct was drawn.
    const isParallel = wall && Math.abs(cross(leaving(wall.axis, 'start'), way)) < 1e-3
    if (!isParallel) tell(wall ? 'hvac.airDuctDimension.notParallel' : 'hvac.airDuctDimension.noWall', {}, 'warning')
    return isParallel ? wall : undefined
  }

  override onEsc(): void {
    if (this.picked) this.again()
    else this.cancel()
  }
}

/**
 * Modes that aren't listed, such as automatic and multiple labelling, get a 'text' label.
 */
const kinds: Partial<Record<Mode, DuctLabelType>> = {
  [mode.ArrowDimension]: 'arrow',
  [mode.LengthDimension]: 'length',
  [mode.DistanceToWall]: 'wall',
}

/** Labels tell what their ducts are, how long they are and how far from a wall. */
export default class AirDuctDimensionCmd extends BaseCmd<Labelling> {
  override initJig(attrs: this['attrs']) {
    return new AirDuctDimensionJig(attrs)
  }

  override onEnd(done?: Labelling): Promise<unknown> | undefined {
    if (!done) return undefined
    const { type, dataSet, second } = done
    const ducts = dataSet.filter(isDbAirDuct)
    return commitChanges(this, 'AirDuctDimensionCmd', dataSet, (transaction) => {
      if (type === mode.DeleteDimension) {
        const labels = [...dataSet, ...ducts.flatMap((duct) => duct.getDevices())].filter(isDbAirDuctDimension)
        // A label can be selected itself and also come in through its duct; the set sees to it
        // that it is destroyed once.
        for (const label of new Set(labels)) transaction.destroyEntity(label)
      } else if (type === mode.DimensionReposition) {
        const [label] = dataSet.filter(isDbAirDuctDimension)
        if (!label || !second) return
        label.putText(second)
        transaction.updateEntity(label)
      } else
        for (const duct of ducts) {
          const label = this.label(duct, done, transaction)
          // Only automatic labelling replaces; the other modes add a further label each time.
          if (type === mode.AutomaticDimension) this.replaceFormer(duct, label, transaction)
        }
    })
  }

  /** A duct has one label that it was given with others. */
  private replaceFormer(duct: DbAirDuct, label: DbEntity, transaction: BatchRequestTransaction): void {
    // Looked up before the new id is written, as that overwrites the only reference used to find
    // the old label.
    const former = this.drawing.getObject(duct.customedProps.automaticDimensionId)
    // The other part of a divided duct may have kept it.
    const isOwn = isDbAirDuctDimension(former) && !former.isDestroyed() && isNamed(former.lineIds, duct)
    if (isOwn) transaction.destroyEntity(former)
    duct.write({ automaticDimensionId: label.selId })
    transaction.updateEntity(duct)
  }

  /**
   * Builds one label and adds it to the transaction. Automatic labelling brings no position, so
   * the label sits at the middle of the duct: (5, 0) for one from (0, 0) to (10, 0).
   */
  private label(
    duct: DbAirDuct,
    { type, position = midPoint(duct.start, duct.end), second, wall }: Labelling,
    transaction: BatchRequestTransaction,
  ): DbEntity {
    const { drawing, view } = this
    const { dimensionSetting: setting } = getAirDuctSetting(drawing)
    // `position` and `distance` are renamed on the way, as the first would clash with the
    // parameter and the label calls the second `gap`. What is left in `shown` goes into the label
    // unchanged.
    const { position: place, textHeight, arrowSize, distance: gap, ...shown } = setting
    const layout = view.coordinate.currentRotate
    const rotate = readable(toDegree(directionAngle(duct.start, duct.end)), layout)
    const own = kinds[type] ?? 'text'
    // 1 for left or up, -1 for right or down and 0 for any other setting; only 'text' labels
    // receive it.
    const side = place === DimensionPosition.leftUp ? 1 : place === DimensionPosition.rightDown ? -1 : 0
    const customedProps: Partial<DuctLabelParams> = {
      ...{ ...shown, type: own, airDuctId: duct.selId, gap, layout },
      ...{ textHeight: Number(textHeight), arrowSize: Number(arrowSize), drawingRatio: symbolRatio(this) },
      ...(own === 'text' && { side }),
      ...(wall && { wallId: (wall as DbEntity).selId }),
    }
    // The layer follows the duct's own `lineType`, so labels of different systems can lie on
    // different layers.
    const layer = ductLayer(duct.customedProps.lineType, LayerCategory.dimension, drawing)
    const label = transaction.newEntity<DbAirDuctDimension>(HvacType.CUSTOM_AIR_DUCT_DIMENSION, {
      ...{ ...newEntityAttrs(drawing), layerId: getLayerId(drawing, layer, transaction) },
      ...{ position, rotate, customedProps },
    })
    // For arrow and length labels the second click places the text. For a wall label it only
    // served to find the wall.
    if (second && !wall) label.putText(second)
    return label
  }
}
