/*
 * Makes a room of the closed space under the pointer, one for each click, until the user stops.
 * While the pointer moves, look asks the finder for the border round the point, and show builds
 * the room record and its preview from it. A click submits the record that was shown and clears
 * the preview, and the command places it. All steps share the field shown: without it the stage
 * can't be completed. Where no room is possible, the reason appears as a hint.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import type { SpaceBorder } from '../../../objects/spaces/border.ts'
import { buildRoom, roomAt } from '../../../objects/spaces/build.ts'
import type { DbRoom } from '../../../objects/spaces/room.ts'
import { TITLE_FONT } from '../../../objects/spaces/zone.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum, ZoneObjColor } from '../../../shared/names.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { bringFonts } from '../../shared/bringFonts.ts'
import { isOnSheet, SpaceFinder } from '../spaceFinder.ts'

const FILLED = 'roomIsShowHatch'
/** On paper. */
export const SCALE_CONVERT_CONST = 3.5
/**
 * Used when there is no room yet, or when the last one has no finite number.
 */
const FIRST = 1001

/** Behind that of the room that was made last. */
export function nextRoomNumber(drawing: DbDrawing): number {
  const rooms = drawing.getModelsByTypeName(ArchObjectNameEnum.Room) as DbRoom[]
  // The last room is the one with the highest order, not the highest number: order 1 with number
  // 1005 and order 2 with number 1002 lead to 1003. On equal order the later in the list wins.
  const last = rooms.reduce<DbRoom | undefined>(
    (known, room) => (known && known.order > room.order ? known : room),
    undefined,
  )
  const number = last?.customedProps.number
  // A text such as "A1" can't be counted on, so numbering starts again at the first number.
  return typeof number === 'number' && Number.isFinite(number) ? number + 1 : FIRST
}

const EXISTS = 'arch.createRoom.existRoom'

/** Shows the room that a click would make. Each click makes one, until the user has enough. */
class CreateRoomJig extends BaseJig<Placed> {
  /**
   * One finder serves the whole jig and is stopped in cleanup.
   */
  private readonly finder = new SpaceFinder(this.drawing)
  private shown?: { border: SpaceBorder; room: Placed }
  /**
   * The message that is showing, or an empty text for none. explain compares with it, so the same
   * hint isn't set again at each move.
   */
  private reason = ''

  private get isFilled(): boolean {
    return lastUsed.get<boolean>(FILLED, false)
  }

  override onPrepare(): void {
    // The font may come after the jig has ended or before a room is shown, and then there is
    // nothing to draw again.
    const again = () => this.isRunning && this.shown && this.show(this.shown.border)
    void bringFonts(this.drawing, { fileName: TITLE_FONT }).then((hasCome) => hasCome && again())
  }
  override onStartStage(): void {
    // Read once for each start of the stage, so that the option on offer and the value it sets
    // stay opposite to the same state.
    const { isFilled } = this
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    const handle = () => {
      lastUsed.set(FILLED, !isFilled)
      // Drops the preview, which was built with the old setting.
      this.show()
      this.resetStage()
    }
    const other = isFilled
      ? { intlId: 'arch.createRoom.unfilled', abbreviation: 'NO', handle }
      : { intlId: 'arch.createRoom.filled', abbreviation: 'YES', handle }
    this.setMessage(this.text('arch.createRoom.help.choose'), [other])
    this.reason = ''
  }

  override onUpdate(_stage: number, source?: StepSource): void {
    const point = this.acquirePoint()?.point
    // Undefined means that there is no point and leaves the hint alone. An empty text means that
    // nothing is wrong and clears it.
    const reason = point && this.look(point)
    // The pointer rests in the room that it has just made: only who clicks again has to hear of it.
    if (reason !== undefined) this.explain(reason === EXISTS && source !== 'click' ? '' : reason)
  }

  /** Answers why there can't be a room at the point. */
  private look(point: Point): string {
    const { drawing, finder } = this
    // The sheet is tested first, then a room that is there already. The finder is asked only when
    // neither applies.
    const refused = isOnSheet(drawing) ? 'arch.createRoom.notOnSheet' : roomAt(drawing, point) ? EXISTS : ''
    // Returns before show is reached, so a preview that is there stays as it is.
    if (!refused && finder.isBuiltOn(point)) return ''
    const border = refused ? undefined : finder.at(point)
    // Borders are compared by identity: as long as the finder answers the same object, the room
    // isn't built again. Without a border the preview is always cleared.
    if (!border || border !== this.shown?.border) this.show(border)
    return refused || (border ? '' : 'arch.createRoom.notClosed')
  }
  private explain(reason: string): void {
    if (reason === this.reason) return
    this.reason = reason
    if (reason) this.setHint(this.text(reason))
    else this.clearHint()
  }

  /**
   * Called without a border, it clears both the room and its outline.
   */
  private show(border: SpaceBorder | undefined = undefined): void {
    this.shown = border && { border, room: this.roomIn(border) }
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.PUB_TEXT, this.drawing)
    this.setPreviewEntity('room', this.shown && { ...this.shown.room, layerId, lineType: 'Continuous' })
    // The edges of all loops are copied to give them a color, which leaves the border itself
    // unchanged.
    const lines = border?.loops.flat().map((edge) => ({ ...edge, color: ZoneObjColor.roomOutline })) ?? []
    this.setPreviewEntities('border', lines)
  }
  private roomIn(border: SpaceBorder): Placed {
    // Gathered anew for each preview, so number, scale and view rotation are those of the moment.
    // At a globalScale of 100 the font size is 3.5 * 100 = 350, rounded to two decimals.
    const params = {
      name: this.text('kind.room'),
      fontSize: roundTo(SCALE_CONVERT_CONST * this.editor.systemSetting.globalScale, 2),
      patternName: 'SOLID',
      number: nextRoomNumber(this.drawing),
      isShowHatch: this.isFilled,
      drawingRotate: this.view.coordinate.currentRotate,
    }
    return { typeName: ArchObjectNameEnum.Room, customedProps: buildRoom(params, border) }
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // A click or a typed value counts only while a room is shown, as onStopStage has nothing else
    // to submit.
    return this.shown !== undefined && (source === 'click' || this.values.typed !== undefined)
  }
  override onStopStage(): void {
    // Taken before show() empties the field, or the submit would get undefined.
    const room = this.shown?.room
    this.show()
    void this.submit(room)
    this.resetStage()
  }
  override cleanup(): void {
    this.finder.stop()
    super.cleanup()
  }
}

/** Makes rooms of closed spaces. */
export default class CreateRoomCmd extends ArchCmd<Placed> {
  protected readonly label = 'CreateRoomCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TEXT

  override initJig(attrs: this['attrs']) {
    return new CreateRoomJig(attrs)
  }
  /**
   * Without a room nothing is placed.
   */
  override onEnd(room?: Placed): Promise<unknown> | undefined {
    return room && this.place([room])
  }
}
