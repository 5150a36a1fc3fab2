/*
 * Lists the visible suites or floors of a drawing in a panel and outlines them over the drawing. A
 * 'show' request from the panel and a click in the drawing both set one chosen id, which marks the
 * row and the heavier outline. The jig doesn't write changes itself: it submits a GroupResult, and
 * the command's onEnd turns that into a placement or a commit. The completed commit then reaches
 * the listener set in onPrepare, which rebuilds list and outlines from the drawing, so the jig
 * keeps no copy of the records.
 */
import { BaseDlgJig, type DlgHandle } from '#commands/framework/panels/panelJigs.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { roomAt } from '../../../objects/spaces/build.ts'
import type { DbFloor } from '../../../objects/spaces/floor.ts'
import type { DbSuite } from '../../../objects/spaces/suite.ts'
import { inSquareMetres } from '../../../shared/units.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { SCALE_CONVERT_CONST } from '../rooms/createRoomCmd.ts'
import { isOnSheet } from '../spaceFinder.ts'
import {
  floorsOf,
  freeFor,
  type GroupKind,
  layerOfGroup,
  membersOf,
  nextGroup,
  roomsOf,
  suitesOf,
} from './groupRecords.ts'

type Group = DbFloor | DbSuite

/** A row of the panel. */
export interface GroupRow {
  /**
   * The selId of the group, which the panel sends back in its requests.
   */
  id: string
  name: string
  /**
   * Set for floors only, as is footprint.
   */
  floorNum?: number
  /**
   * Room numbers joined by commas, with the name standing in for a missing number, as in "101,
   * Hall".
   */
  rooms: string
  area: number
  footprint?: number
}
export interface GroupList {
  rows: GroupRow[]
  /** The one that was clicked. */
  current?: string
  /** How many rooms belong to none. */
  free: number
}
export type GroupRequest =
  { subType: 'show'; id: string } | { subType: 'edit'; id: string; changes: Partial<GroupRow> } | { subType: 'add' }

/**
 * Carries either a new record or an edit. onEnd looks at the record first.
 */
interface GroupResult {
  record?: Placed
  edit?: { group: Group; changes: Record<string, unknown> }
}

/** Shows all suites or floors over the drawing and in a list, where they can be changed. */
export class CheckGroupJig extends BaseDlgJig<GroupResult> {
  private panel?: DlgHandle
  private current?: string
  /**
   * Takes the commit listener off again. It stays unset when onPrepare ends early, hence the
   * optional call in cleanup.
   */
  private unlisten?: () => void

  constructor(
    attrs: ConstructorParameters<typeof BaseDlgJig>[0],
    private readonly kind: GroupKind,
  ) {
    super(attrs)
  }

  /**
   * Read afresh at each use, so that groups erased or hidden in the meantime drop out. A hidden
   * group can't be listed, chosen or edited here.
   */
  private get groups(): Group[] {
    const all: Group[] = this.kind === ArchObjectNameEnum.Floor ? floorsOf(this.drawing) : suitesOf(this.drawing)
    return all.filter((group) => !group.isDestroyed() && group.visible)
  }
  private get free(): DbEntity[] {
    return roomsOf(this.drawing).filter(freeFor(this.kind, this.drawing))
  }
  private get list(): GroupList {
    const rows = this.groups.map((group): GroupRow => {
      // The cast lets both kinds be read alike. floorNum and floorArea go into the row only for
      // floors.
      const { name, area, floorNum, floorArea } = group.customedProps as DbFloor['customedProps']
      // A number of 0 is kept, since ?? falls back to the name only on null or undefined.
      const rooms = group.getRooms().map(({ customedProps }) => customedProps.number ?? customedProps.name)
      const own = { id: group.selId, name, rooms: rooms.join(', '), area: inSquareMetres(this.drawing, area) }
      return this.kind === ArchObjectNameEnum.Floor
        ? { ...own, floorNum, footprint: inSquareMetres(this.drawing, floorArea) }
        : own
    })
    return { rows, current: this.current, free: this.free.length }
  }

  override onPrepare(): void {
    // With no visible group the jig ends before the listener is added, and the return keeps the
    // panel from opening after the end.
    if (!this.groups.length) {
      tell(`arch.zone.no.${this.kind}`, {}, 'info')
      this.end()
      return
    }
    const title = `cmd.${this.attrs.cmd?.attrs.cmdName}`
    // A 'change' carries a request. Any other event from the panel ends the jig, unless it has
    // stopped running already.
    this.panel = this.showDlg('CHECK_GROUPS', { title, list: this.list }, (type, data) => {
      if (type === 'change') this.answer(data)
      else if (this.isRunning) this.end()
    })
    // Edits and additions appear through this listener, as answer and add only submit and don't
    // refresh.
    this.unlisten = this.drawing.events.onCompleteCommit.addEventListener(() => this.isRunning && this.refresh())
    this.showOutlines()
  }
  private refresh(): void {
    this.panel?.update?.({ list: this.list })
    this.showOutlines()
  }

  /** Over the drawing, the chosen one heavier than the others. */
  private showOutlines(): void {
    const lines = this.groups.flatMap((group) => {
      // With nothing chosen no selId matches, so all lines get color '3' and weight 25.
      const isCurrent = group.selId === this.current
      return group.outlines.midLines.map((line) => ({
        ...line.attrs,
        typeName: line.typeName,
        color: isCurrent ? '2' : '3',
        lineWeight: isCurrent ? 50 : 25,
        lineType: 'Continuous',
      }))
    })
    this.setPreviewEntities('outlines', lines)
  }
  /**
   * An undefined id clears the choice, which is what a click outside the groups leads to.
   */
  private choose(id: string | undefined): void {
    this.current = id
    this.refresh()
  }

  private answer(request: GroupRequest): void {
    if (request.subType === 'add') this.add()
    else if (request.subType === 'show') this.choose(request.id)
    else {
      // Looked up by id among the present groups, because the group may have gone since the panel
      // got its list. An id that isn't found is ignored.
      const group = this.groups.find(({ selId }) => selId === request.id)
      if (group) void this.submit({ edit: { group, changes: request.changes } })
    }
  }
  /** All rooms that belong to none yet. */
  private add(): void {
    const { kind, drawing, free, groups } = this
    // Keeps a group without rooms from being made.
    if (!free.length) return
    // The new group takes the text size of the last visible one. Without one, the size on paper is
    // scaled: 3.5 at a globalScale of 100 gives 350.
    const fontSize =
      groups.at(-1)?.customedProps.fontSize ?? SCALE_CONVERT_CONST * this.editor.systemSetting.globalScale
    // For a floor, membersOf may turn free rooms into the whole suites that hold them.
    const customedProps = { ...nextGroup(kind, drawing), fontSize, ...membersOf(kind, drawing, free) }
    void this.submit({ record: { typeName: kind, customedProps } })
  }

  override onStartStage(): void {
    this.setCursor('rectCross0')
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('arch.zone.clickToEdit'))
  }
  override onUpdate(): void {
    this.acquirePoint()
  }
  /**
   * Chooses the group that holds the room under the click. A click beside the rooms, on a sheet or
   * in a room without a visible group clears the choice. Going back to stage 0 lets the user click
   * on until an empty enter ends the jig.
   */
  override onStopStage(): void {
    const point = this.acquirePoint()?.point
    const room = point && !isOnSheet(this.drawing) ? roomAt(this.drawing, point) : undefined
    this.choose(room && this.groups.find((group) => group.getRooms().includes(room))?.selId)
    this.resetStage(0)
  }
  override onEnterEmpty(): void {
    this.end()
  }
  /**
   * Without this the drawing would go on calling the listener of a jig that is over.
   */
  override cleanup(): void {
    this.unlisten?.()
    super.cleanup()
  }
}

/** Each change in the list is a step of its own. */
export abstract class CheckGroupCmd extends ArchCmd<GroupResult> {
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TEXT
  /**
   * Answers a layer for floors only and undefined for suites.
   */
  protected override readonly ownLayer = layerOfGroup
  protected abstract readonly kind: GroupKind

  override initJig(attrs: this['attrs']) {
    return new CheckGroupJig(attrs, this.kind)
  }
  /**
   * Returns undefined and commits nothing when there is no result or neither part of it is set.
   */
  override onEnd(result?: GroupResult): Promise<unknown> | undefined {
    if (result?.record) return this.place([result.record])
    if (!result?.edit) return undefined
    const { group, changes } = result.edit
    return this.commit(
      (transaction) => {
        group.editEntityByUIParams(changes)
        transaction.updateEntity(group)
      },
      [group],
    )
  }
}
