import { commitChanges } from '#commands/framework/commitChanges.ts'
import { type Feature, placeFeatures } from '#common/feature.ts'
import { memoryStore } from '#common/page/storage.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { updateProperty } from '#ui/properties/updateProperty.ts'
import { FakeEditor } from '../fakeEditor.ts'
import { type HeadlessClient, type HeadlessOptions, openHeadless } from '../headlessClient.ts'
import type { TestServer } from '../server.ts'
import { tinyFonts } from '../tinyFont.ts'
import type { Window } from './steps.ts'

const features = placeFeatures(
  import.meta.glob<{ default: Feature }>('../../../src/{common/words,database,commands,plugins}/**/feature.ts', {
    eager: true,
  }),
)

/** A text that means the place itself, wherever the last one was. */
const typed = ({ x, y }: Point) => `#${x},${y}`

export const nameOf = ({ typeName, selId }: DbEntity): string => `${typeName} ${selId}`

const endsOf = (line: DbEntity | undefined): string | undefined => {
  const { start, end } = (line ?? {}) as { start?: Point; end?: Point }
  return start && end && JSON.stringify([start, end])
}
/** They take longer to make than most drawings here to open. */
const fonts = tinyFonts()
const noLine = (_entity: DbEntity): DbEntity | undefined => undefined

/** Somebody who draws with the commands of all disciplines. */
export class Draughtsman {
  readonly editor: FakeEditor
  /** What he has put elsewhere by hand, without its line: it need not stand where it would by itself. */
  readonly handled: Set<string>
  /** What he has selected for the present step. */
  readonly touched = new Set<string>()
  /** He goes on before the server has answered. */
  private isHurried = false

  private constructor(
    readonly client: HeadlessClient,
    /** On which something stands, or of which it tells. */
    private readonly lineOf: (entity: DbEntity) => DbEntity | undefined,
    handled: Set<string>,
  ) {
    this.handled = handled
    this.editor = new FakeEditor(features, {}, client.drawing)
    client.drawing.fontStore = fonts
  }
  static async open(
    { url, token }: TestServer,
    drawingId: string,
    lineOf = noLine,
    symbols: HeadlessOptions['symbols'] = [],
    handled = new Set<string>(),
  ): Promise<Draughtsman> {
    const options = { url, token, drawingId, features, symbols, store: memoryStore(), socket: false }
    const person = new Draughtsman(await openHeadless(options), lineOf, handled)
    // As the editor does it for every drawing.
    const { followColumns } = await import('#plugins/structure/commands/columns/numbers/followColumns.ts')
    person.drawing.followers.add(followColumns, 'notes')
    return person
  }
  close(): void {
    this.client.close()
  }
  /** From now on he hears of others whenever they do something, and waits for nobody. */
  listen(): void {
    this.isHurried = true
    this.client.listen()
  }
  get drawing() {
    return this.client.drawing
  }
  entities(...types: string[]): DbEntity[] {
    const all = this.drawing.entities()
    return types.length ? all.filter(({ typeName }) => types.includes(typeName)) : all
  }

  // ----- finding -----

  nearest(types: readonly string[], { x, y }: Point): DbEntity | undefined {
    const measured = this.entities(...types).map((entity) => {
      const { minX, minY, maxX, maxY } = entity.bbox()
      const away = Math.hypot(Math.max(minX - x, 0, x - maxX), Math.max(minY - y, 0, y - maxY))
      return { entity, away: Math.round(away), size: Math.round(Math.hypot(maxX - minX, maxY - minY)) }
    })
    measured.sort((a, b) => a.away - b.away || a.size - b.size || a.entity.order - b.entity.order)
    return measured[0]?.entity
  }
  within([from, to]: Window): DbEntity[] {
    const box = { minX: from.x, minY: from.y, maxX: to.x, maxY: to.y }
    return this.entities().filter((entity) => entity.selectable && boxesMeet(entity.bbox(), box))
  }

  // ----- working -----

  /** Without a connection nobody answers: then a step is over when it waits to be sent. */
  private async finish(begin: () => unknown = () => undefined): Promise<void> {
    const { queue, isAway } = this.client
    if (!isAway && !this.isHurried) {
      await begin()
      await queue.whenEmpty()
      return
    }
    const waiting = queue.dataWithoutCommit.length
    let isOver = false
    const end = () => {
      isOver = true
    }
    Promise.resolve(begin()).then(end, end)
    while (!isOver && queue.dataWithoutCommit.length === waiting) await new Promise((resolve) => setImmediate(resolve))
    await this.drawing.longSteps.whenOver()
  }
  private async start(command: string, attrs?: object): Promise<void> {
    const begin = () => this.editor.triggerCmd(command, attrs)
    await (this.client.isAway || this.isHurried ? this.finish(begin) : begin())
  }
  private take(selected: readonly DbEntity[]): void {
    for (const entity of selected) {
      this.touched.add(nameOf(entity))
      const line = this.lineOf(entity)
      if (line && !selected.includes(line)) this.handled.add(nameOf(entity))
    }
  }
  /** With what is selected, and texts for its questions. */
  async use(command: string, selected: readonly DbEntity[], ...texts: string[]): Promise<void> {
    const { editor, drawing } = this
    if (!selected.length) return
    this.take(selected)
    drawing.selectSet.reset()
    drawing.selectSet.addEntities([...selected])
    await this.start(command)
    for (const text of texts) if (editor.activeCmd) editor.type(text)
    await this.leave()
  }
  /** With the values of its panel, and clicks or keys. */
  async click(command: string, params: object, ...inputs: readonly (Point | 'Enter')[]): Promise<void> {
    const { editor, drawing } = this
    drawing.selectSet.reset()
    await this.start(command, { params })
    for (const input of inputs) {
      if (!editor.activeCmd) break
      if (input === 'Enter') editor.key(input)
      else editor.click(input.x, input.y)
    }
    await this.leave()
  }
  async leave(): Promise<void> {
    this.editor.cancelCmd()
    await this.finish()
  }
  move(selected: readonly DbEntity[], by: Point): Promise<void> {
    return this.use('move', selected, '#0,0', typed(by))
  }
  copy(selected: readonly DbEntity[], by: Point): Promise<void> {
    return this.use('clone', selected, '#0,0', typed(by))
  }
  mirror(selected: readonly DbEntity[], [a, b]: Window, keeps: boolean): Promise<void> {
    return this.use('mirror', selected, typed(a), typed(b), keeps ? 'y' : 'n')
  }
  turn(selected: readonly DbEntity[], base: Point): Promise<void> {
    return this.use('rotate', selected, typed(base), '90')
  }
  async stretch([from, to]: Window, by: Point): Promise<void> {
    const { editor } = this
    const caught = this.within([from, to])
    this.take(caught)
    const isIn = ({ x, y }: Point) => x > from.x && x < to.x && y > from.y && y < to.y
    for (const entity of caught) {
      const { start, end } = (this.lineOf(entity) ?? {}) as { start?: Point; end?: Point }
      if (!start || !end) continue
      const [a, b] = [start, end].map((point) => (isIn(point) ? { x: point.x + by.x, y: point.y + by.y } : point))
      // A line that would have no length, or that no end of which is caught, stays as it is.
      if (Math.hypot(a.x - b.x, a.y - b.y) < 1 || (a === start && b === end)) this.handled.add(nameOf(entity))
    }
    const standing = caught.map((entity) => ({ entity, line: this.lineOf(entity), was: endsOf(this.lineOf(entity)) }))
    this.drawing.selectSet.reset()
    await this.start('stretch')
    editor.click(to.x, to.y)
    editor.click(from.x, from.y)
    editor.key('Enter')
    for (const text of ['#0,0', typed(by)]) if (editor.activeCmd) editor.type(text)
    await this.leave()
    // What covers the end of a line may be caught without it.
    for (const { entity, line, was } of standing)
      if (line && was && endsOf(line) === was) this.handled.add(nameOf(entity))
  }
  /** By the grip that is nearest to a place. */
  async drag(entity: DbEntity, { x, y }: Point, by: Point): Promise<void> {
    const { editor, drawing } = this
    const away = (grip: Point) => Math.hypot(grip.x - x, grip.y - y)
    const [grip] = [...entity.getGripPoints()].sort((a, b) => away(a) - away(b))
    if (!grip) return
    this.take([entity])
    drawing.selectSet.reset()
    drawing.selectSet.addEntities([entity])
    const from = { x: grip.x, y: grip.y }
    const to = { x: grip.x + by.x, y: grip.y + by.y }
    editor.press(from.x, from.y)
    editor.move(to.x, to.y)
    editor.release(to.x, to.y)
    await this.leave()
  }
  /** As the palette does it. */
  async setProperty(entities: readonly DbEntity[], key: string, value: unknown): Promise<void> {
    const view = this.editor.drawingView as Parameters<typeof updateProperty>[0]
    await this.finish(() => updateProperty(view, entities, { key, kind: 'string' }, value))
  }
  /** In the panel that a double click opens. */
  async edit(entity: DbEntity, changes: object): Promise<void> {
    const command = features
      .flatMap(({ commands = [] }) => commands)
      .findLast(({ spec }) => spec?.edits?.includes(entity.typeName))
    if (!command) throw new Error(`No panel changes ${entity.typeName}`)
    const { hear } = await this.open(command.name, { entity })
    hear('change', changes)
    hear('closed')
    await this.leave()
  }
  /** Starts a command that shows a dialog, for which the caller speaks. */
  async open(command: string, attrs: object = {}): Promise<{ hear(event: string, values?: unknown): void }> {
    const { editor } = this
    const opened = new Promise<(event: string, values?: unknown) => void>((hears) => {
      const showDialog = (_key: string, _inputs: object, listener: Parameters<typeof hears>[0]) => hears(listener)
      Object.assign(editor, { dialogs: { showDialog, closeDialog: () => undefined } })
    })
    await this.start(command, attrs)
    const hear = await opened
    Object.assign(editor, { dialogs: undefined })
    return { hear }
  }
  async change(models: readonly DbEntity[], fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
    const { drawing, editor } = this
    await this.finish(() => commitChanges({ drawing, view: editor.drawingView }, 'change', models, fill))
  }
  /** What a panel or a dialog does, which makes one step. */
  async run(work: () => unknown): Promise<void> {
    await this.finish(work)
  }
  async replay(kind: 'undo' | 'redo', times: number): Promise<void> {
    const { editor } = this
    for (let i = 0; i < times; i++)
      await (kind === 'undo' ? editor.commitUndo() : editor.commitRedo()).catch(() => undefined)
  }
}
