/*
 * Tags wires with a leader and a loop number, one after the other. Each tag takes three stages:
 * the wire, the point where the leader turns, and the side of the text. The jig submits a tag
 * without waiting for the commit and returns to the first stage. The command then removes the
 * wire's old number tags, writes a given number to the wire and adds the new tag linked to it, so
 * that wire and tag agree after a single transaction.
 */
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { getLayerId } from '#database/layers/layers.ts'
import { _VCH_DIM, previewTextStyle, queueTextStyle } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { levelEnd, tailSide } from '#plugins/shared/leaders/levelTail.ts'
import { ELEC_TEXT_STYLE, ElecObjectNameEnum } from '../../names.ts'
import { marksOf } from '../../objects/wires/following.ts'
import { isDbLoopNumber, tagText } from '../../objects/wires/loopNumber.ts'
import type { DbPlaneWiring } from '../../objects/wires/planeWiring.ts'
import { loopNumberField } from '../../settings/dimensionFields.ts'
import { OnWireJig } from './onWireJig.ts'

interface LoopNumberParams {
  /** The number of the wire, or the one below, which the wire then gets. */
  numberMode: 'autoRead' | 'given'
  numberVal: string
}

interface Tag {
  wire: DbPlaneWiring
  points: Point[]
  /** Given by the user. */
  loopNumber?: string
}

const textStyle = { ..._VCH_DIM, name: ELEC_TEXT_STYLE }
const TAG_COLOR = '3'

/** What is asked for: the wire, where the leader turns, to which side the text runs. */
const WIRE = 0
/**
 * The stages are compared by these numbers and have to follow one another from 0.
 */
const TURN = 1
const SIDE = 2

const fields: readonly ParamField<LoopNumberParams>[] = [
  {
    ...{ field: 'numberMode', message: 'electrical.tag.mode', kind: 'select', default: 'autoRead' },
    options: ['autoRead', 'given'].map((value) => ({ value, message: `electrical.tag.mode.${value}` })),
  },
  {
    ...{ ...loopNumberField, field: 'numberVal', default: 'WL1' },
    // The number field is shown only when the number is to be given, not read from the wire.
    when: ({ numberMode }) => numberMode !== 'autoRead',
  },
]

class LoopNumberJig extends OnWireJig<LoopNumberParams, Tag> {
  readonly fields = fields
  private turn?: Point

  protected override get storageKey(): string {
    return 'loopNumberParams'
  }
  /**
   * Undefined means that the number is read from the wire. A given number is trimmed, so " WL7 "
   * becomes "WL7".
   */
  private get given(): string | undefined {
    const { numberMode, numberVal } = this.params
    return numberMode === 'autoRead' ? undefined : numberVal.trim()
  }

  override onPrepare(): void {
    super.onPrepare()
    // Three stages, 0 to 2, hence 3.
    this.maxStage = SIDE + 1
  }

  override onStartStage(stage: number): void {
    if (stage === WIRE) {
      // Forgets the turn of the last tag; pointsTo would otherwise use it for the next one.
      this.turn = undefined
      this.startPos = undefined
      this.askForWire('electrical.tag.wire')
      return
    }
    // askForWire switched snapping off and changed the cursor; both are set back for the free
    // points of the leader.
    this.setIsUseSnapControls(true)
    this.setCursor('cross')
    this.startPos = stage === TURN ? this.place?.point : this.turn
    this.setUserInputControls({ DrawAcquireInputLine: stage === TURN })
    this.setMessage(this.text(stage === TURN ? 'electrical.tag.turn' : 'electrical.tag.side'))
  }

  /**
   * Gives anchor, turn and the end of a level tail of length 1. While the turn is still being
   * chosen it falls back to the cursor, and the side follows from anchor to turn; afterwards it
   * follows from turn to cursor. Anchor (300,500), turn (320,540) and a cursor at (390,530) give a
   * tail ending at (321,540).
   */
  private pointsTo(point: Point): Point[] {
    const { place, turn = point, view } = this
    const anchor = place?.point ?? point
    const layout = view.coordinate.currentRotate
    const side = samePoint(turn, point) ? tailSide(anchor, turn, layout) : tailSide(turn, point, layout)
    return [anchor, turn, levelEnd(turn, 1, side, layout)].map(copyPoint)
  }
  override onUpdate(stage: number): void {
    const point = this.acquirePoint()?.point
    const { place, drawing } = this
    if (!point || !place || stage === WIRE) return
    const ratio = paperRatio(drawing)
    const text = tagText(this.given ?? place.wire.customedProps.loopNumber, ratio, previewTextStyle(drawing, textStyle))
    // The preview is linked to no wire; the stored tag gets its link in onEnd.
    this.setPreviewEntity('tag', {
      ...{ typeName: ElecObjectNameEnum.LOOP_NUMBER, color: TAG_COLOR },
      customedProps: { points: this.pointsTo(point), text, drawingRatio: ratio, connectIds: [] },
    })
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // The turn and the side accept a click or typed input, provided that a point comes of it.
    if (stage !== WIRE) return (source === 'click' || !!this.values.typed) && this.acquirePoint()?.point !== undefined
    if (!this.takeWire(source)) return false
    // Only undefined or null falls back to the wire's number. A given number of nothing but blanks
    // is therefore refused with the hint, even if the wire has one.
    const number = this.given ?? this.place?.wire.customedProps.loopNumber
    if (!number) this.setHint(this.text('electrical.tag.none'))
    return Boolean(number)
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    if (stage === TURN) this.turn = point
    if (stage !== SIDE || !this.place) return
    // The points are computed before begin restarts the first stage, which clears the turn. The
    // commit is not awaited, so the next wire can be picked at once.
    void this.submit({ wire: this.place.wire, points: this.pointsTo(point), loopNumber: this.given })
    this.begin()
  }
  private begin(): void {
    this.setPreviewEntity('tag')
    this.resetStage(WIRE)
  }
  /** Whoever gives up a tag goes on with the next one. */
  override onEsc(): void {
    if (this.currentStage === WIRE) this.cancel()
    else this.begin()
  }
}

/** "WIRE-照明" has its tags on "DIM-照明". */
const layerOf = (layer: DbLayer | undefined) => ({
  name: layer?.name.replace(/^WIRE-/, 'DIM-'),
  color: TAG_COLOR,
  lineType: 'Continuous',
})

/** Tags wires with their loop numbers. A wire that has a tag gets another one in its place. */
export default class LoopNumberCmd extends BaseCmd<Tag> {
  override initJig(attrs: this['attrs']) {
    return new LoopNumberJig(attrs)
  }
  override onEnd(tag?: Tag): Promise<unknown> | undefined {
    // The commit runs apart from the picking, so the wire may have been destroyed by now.
    if (!tag || tag.wire.isDestroyed()) return undefined
    // Without a given number, the one that the wire has at this moment is used.
    const { wire, points, loopNumber = wire.customedProps.loopNumber } = tag
    const { drawing } = this
    const drawingRatio = paperRatio(drawing)
    return commitChanges(this, 'LoopNumberCmd', [wire], (transaction) => {
      // Only number tags are removed; other marks of the wire, such as its conductor sign, stay.
      for (const mark of marksOf(wire)) if (isDbLoopNumber(mark)) transaction.destroyEntity(mark)
      // The wire is written only when its number really changes.
      if (wire.customedProps.loopNumber !== loopNumber) {
        wire.write({ loopNumber })
        transaction.updateEntity(wire)
      }
      const text = tagText(loopNumber, drawingRatio, queueTextStyle(transaction, textStyle).selId)
      transaction.newEntity(ElecObjectNameEnum.LOOP_NUMBER, {
        ...newEntityAttrs(drawing),
        ...{ layerId: getLayerId(drawing, layerOf(wire.layer), transaction), lineType: 'Continuous' },
        customedProps: { points, text, drawingRatio, connectIds: [wire.selId] },
      })
    })
  }
}
