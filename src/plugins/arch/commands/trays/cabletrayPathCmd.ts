/*
 * Asks step by step for trays, devices, two base points, a schedule and an output, then takes one
 * of two ways. The jig gathers the answers and colours what was picked; `onEnd` packs them into
 * one `TrayData`. Both ways begin with `cloneNewDrawingData`, so the devices already lie among the
 * trays when anything is read or copied. The file way recognizes the trays, groups them and writes
 * JSON; the other sends the entities as clipboard data into a newly created drawing.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { applyCopyDataToTransaction } from '#commands/edit/clipboard/applyCopyData.ts'
import { getCopyDataFromEntities } from '#commands/edit/clipboard/copyData.ts'
import { parseVelmoraData } from '#commands/edit/clipboard/pastedData.ts'
import { tell, UserError } from '#common/program/notify.ts'
import { openDownloadDialog } from '#common/page/page.ts'
import { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { createDrawing } from '#editor/app/drawingServices.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { inNewWindow } from '#ui/files/projects/createDrawing.ts'
import { fileNameOf } from '#commands/print/pdfName.ts'
import { groupGeometryWalls, groupWidthWall, linkedLines, type TrayGroup } from './groups.ts'
import { toJSON } from './pathRecords.ts'
import { recognizeTrays } from './recognition.ts'
import { devicesIn, getTableData } from './schedule.ts'

/** What belongs together. The base of the devices lands on that of the trays. */
interface PickedGroup {
  cabletray: DbEntity[]
  cabletrayBase: Point
  device: DbEntity[]
  deviceBase: Point
}
interface TrayData {
  group: PickedGroup[]
  table: DbEntity[]
  /** Writes a file; else what was picked goes into a new drawing. */
  toFile: boolean
}
interface Answers extends PickedGroup {
  table: DbEntity[]
  output: string
}

/**
 * The order of these keys is also the order in which `picked` lists the entities and
 * `onStartStage` colours them.
 */
const colors = { cabletray: '#00FFFF', device: '#C0C0C0', table: '#FF0000' } as const
type Picked = keyof typeof colors
const ORIGIN = { x: 0, y: 0 }
/** Long enough for the browser to take the file over. */
const TAKEN = 10_000

/** Asks for trays, devices and the schedule of cables, and shows in colours what it has. */
class CabletrayPathJig extends AskJig<Answers> {
  /**
   * Stores an empty list, not undefined: the questions for the base points are then skipped, and
   * `onEnd` still gets a list that it can map.
   */
  private without(key: 'device' | 'table'): void {
    this.answers[key] = []
    this.askAgain()
  }
  private none(key: 'device' | 'table') {
    return { intlId: 'word.none', abbreviation: 'N', handle: () => this.without(key) }
  }
  private choose(output: string) {
    this.answers.output = output
    this.askAgain()
  }

  readonly questions: readonly Question<Answers>[] = [
    { key: 'cabletray', kind: 'objects', ask: 'arch.device.selectCabletray', takesSelected: true },
    { key: 'device', kind: 'objects', ask: 'arch.device.selectDevices', keywords: () => [this.none('device')] },
    {
      ...{ key: 'deviceBase', kind: 'point', ask: 'arch.device.deviceBase' },
      // Without devices neither base point is asked for. `onEnd` then puts ORIGIN for both, which
      // makes the offset zero.
      when: ({ device }: Partial<Answers>) => Boolean(device?.length),
    },
    {
      ...{ key: 'cabletrayBase', kind: 'point', ask: 'arch.device.cabletrayBase' },
      when: ({ device }: Partial<Answers>) => Boolean(device?.length),
      // Reads the previous answer, so the question for `deviceBase` has to stand before this one.
      from: ({ deviceBase }: Partial<Answers>) => deviceBase,
    },
    { key: 'table', kind: 'objects', ask: 'arch.device.selectTable', keywords: () => [this.none('table')] },
    {
      ...{ key: 'output', kind: 'text', ask: 'arch.device.output' },
      keywords: () => [
        { intlId: 'arch.device.toDrawing', abbreviation: 'D', isDefault: true, handle: () => this.choose('drawing') },
        { intlId: 'arch.device.toFile', abbreviation: 'F', handle: () => this.choose('file') },
      ],
      // Gives the same message for whatever text it is handed; the two keywords are what sets
      // `output`.
      refuse: () => 'noun.inputErr',
    },
  ]

  /**
   * Early stages have only some of the answers, hence the empty list for a key that is still
   * missing.
   */
  private get picked(): DbEntity[] {
    return (Object.keys(colors) as Picked[]).flatMap((key) => this.answers[key] ?? [])
  }
  override onStartStage(): void {
    // As long as nothing is picked the selection stays, because the first question has
    // `takesSelected` and may use what was selected before the command. Later stages start with an
    // empty one, so that trays aren't taken for devices.
    if (this.picked.length) this.drawing.selectSet.reset()
    for (const key of Object.keys(colors) as Picked[]) {
      const entities = this.answers[key]
      if (entities?.length) this.view.onSetModelRenderColor(entities, colors[key])
    }
    super.onStartStage()
  }
  /** Devices and schedule need not be there. */
  override onEnterEmpty(source?: StepSource): void {
    const key = this.question?.key
    // Enter with nothing selected means the same as the keyword for none, but only for these two
    // keys. For the trays it goes on to the general handling.
    if ((key === 'device' || key === 'table') && !this.drawing.selectSet.getSelectNum()) this.without(key)
    else super.onEnterEmpty(source)
  }
  override cleanup(): void {
    this.drawing.selectSet.reset()
    // The colours are taken back from the answers, so this covers the same entities that
    // `onStartStage` coloured, also when the command is broken off.
    if (this.picked.length) this.view.onInitModelRenderColor(this.picked)
    super.cleanup()
  }
}

/** The same parts with the devices where the trays are. */
export const cloneNewDrawingData = <D extends Pick<TrayData, 'group' | 'table'>>({ group, table }: D) => ({
  table,
  group: group.map(({ device, ...rest }) => {
    // With a tray base of (100, 50) and a device base of (20, 50) the offset is (80, 0), and each
    // device moves 80 to the right. A zero offset hands on the original entities without cloning
    // them.
    const offset = sub(rest.cabletrayBase, rest.deviceBase)
    return { ...rest, device: offset.x || offset.y ? device.map((entity) => movedCopy(entity, offset)) : device }
  }),
})

/**
 * Moves a clone, so the devices in the open drawing stay where they are. An entity type without
 * `translate` is copied but not moved.
 */
function movedCopy(entity: DbEntity, offset: Point): DbEntity {
  const copy = entity.clone({ retainRefAttr: true, retainExtractId: true })
  copy.translate?.(offset)
  return copy
}

/** Leads a drawn layout of cable trays over into records of its paths, or into a drawing of its own. */
export default class CabletrayPathCmd extends BaseCmd<Answers> {
  override initJig(attrs: this['attrs']) {
    return new CabletrayPathJig(attrs)
  }

  /**
   * Returns a promise only for the new drawing; the file is finished synchronously. No answers
   * means that there is nothing to do.
   */
  override onEnd(answers?: Answers): Promise<void> | undefined {
    if (!answers) return undefined
    const { cabletray, device, table, output, cabletrayBase = ORIGIN, deviceBase = ORIGIN } = answers
    const data = { group: [{ cabletray, cabletrayBase, device, deviceBase }], table, toFile: output === 'file' }
    if (!data.toFile) return this.toNewDrawing(data)
    this.toJsonFile(data)
    return undefined
  }

  private toJsonFile(data: TrayData): void {
    const { drawing } = this
    // Devices are read from the moved copies, as `toJSON` later compares their boxes with the
    // places of the trays. Each group found gets the same list of devices.
    const groups = cloneNewDrawingData(data).group.flatMap(({ cabletray, device }) => {
      const devices = devicesIn(device)
      const { wide, sided, lines } = recognizeTrays(drawing, cabletray)
      const sides = sided.flatMap((tray) => tray.sides)
      const found: TrayGroup[] = groupGeometryWalls(sided, linkedLines(sides, lines))
      // All trays drawn by their width form one group, put before those found from side lines. An
      // empty `wide` must be left out here, since `groupWidthWall` would return a group without
      // trays.
      if (wide.length) found.unshift(groupWidthWall(wide, drawing))
      return found.map((group) => ({ ...group, devices }))
    })
    if (!groups.length) {
      tell('arch.device.noTrays', {}, 'warning')
      return
    }
    const text = JSON.stringify(toJSON(getTableData(data.table), groups), null, 2)
    openDownloadDialog(new Blob([text], { type: 'application/json' }), fileNameOf(drawing.attrs.name, 'json'), TAKEN)
  }

  private async toNewDrawing(data: TrayData): Promise<void> {
    const { drawing, editor } = this
    const { group, table } = cloneNewDrawingData(data)
    const parts = [...group.flatMap(({ cabletray, device }) => [...cabletray, ...device]), ...table]
    // The set drops repeated objects, so an entity picked both as tray and as schedule is copied
    // once.
    const copied = getCopyDataFromEntities([...new Set(parts)], drawing)
    const name = this.editor.intl.formatMessage({ id: 'arch.device.drawingName' }, { name: drawing.attrs.name ?? '' })
    try {
      const isShown = await inNewWindow(async () => {
        const id = await createDrawing(ApiService.instance, { name }, {}, DbUser.instance.account ?? '')
        const made = id && (await (editor as unknown as VelmoraEditor2d).createDrawing(id))
        // Stops before the transaction, which needs the opened drawing and not just its id.
        if (!id || !made) throw new Error('The server has made no drawing')
        const transaction = new BatchRequestTransaction(made.drawing, null)
        applyCopyDataToTransaction(transaction, made.drawing, await parseVelmoraData(copied, made.drawing))
        await transaction.commit('CabletrayPathCmd', undefined, undefined, true)
        return id
      })
      if (!isShown) tell('copytoDialog.made', { name }, 'info')
    } catch (error) {
      console.error('The trays have got no drawing', error)
      // A `UserError` brings its own message and values; other failures show the general text,
      // with the details in the console only.
      if (error instanceof UserError) tell(error.messageId, error.values, 'error')
      else tell('arch.device.failed', {}, 'error')
    }
  }
}
