/*
 * Starts the commands on a fake editor, with and without a selection, answers them with fixed keys
 * and gathers as faults whatever passes without a sign, can't be left, draws too far away or logs
 * an error. drawPlan() makes the objects once; each run puts copies of them into a new Person,
 * whose signs before and after a step are compared. The list of errors is shared by all runs and
 * emptied before each, so the runs have to follow one another. The last test looks only at
 * commands that name the kinds they edit.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Feature, placeFeatures } from '#common/feature.ts'
import { setNotifier } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ExternalUIEntry } from '#editor/ports.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'

/**
 * Every command of the program is started with something selected and with nothing, and its questions are answered by
 * Enter, by numbers typed key by key and by an angle, while the pointer rests. Whatever comes of it is seen or said.
 */

const features = placeFeatures(
  import.meta.glob<{ default: Feature }>(
    ['../common/words/feature.ts', '../{database,editor,commands,ui,plugins,pages/editor}/**/feature.ts'],
    { eager: true },
  ),
)
const commands = features.flatMap((one) => one.commands ?? [])

/** What is typed at a question, each text with the key behind it. */
const answers: Readonly<Record<string, readonly (readonly [text: string, key: string])[]>> = {
  Enter: [['', 'Enter']],
  'a number': [['600', 'Enter']],
  'a length and an angle': [
    ['600', 'Tab'],
    ['30', 'Enter'],
  ],
  'an angle': [['<30', 'Enter']],
}

/** Not tried, by the reason. */
const untried: Readonly<Record<string, string>> = {
  'it writes or draws with a page: a text editor, files, a view that moves, a panel with results':
    'createAnnotation createMultiText updateMultiText insertPostil recordMacro playMacro pan zoom plan ucs archCheck ' +
    'image insertOfficialStamp insertSignature CONTINUOUS_PDF savePDF saveSVG savePackage filesBatchProcessing ' +
    'pipelineSetting copy copyByBasePoint cut cabletrayPath',
  'it asks the server': 'insertBlock',
  'a double click, a grip or a dialog starts it, and says what for':
    'editEntity modifyTableCell moveVertex vertexEditor updatePositionDimension boxSelectDrag deviceConnections',
  'there is nothing to do in this drawing, and no step that could be named': 'undo redo modifyAxisLineType',
}
/**
 * The names are split at single spaces, so each joined piece above has to end with one.
 */
const exceptions = new Set(Object.values(untried).flatMap((names) => names.split(' ')))
/** The typed number is no length there. */
const factors: readonly string[] = ['scale', 'insertModelViewport']

/** Nothing that is drawn with these answers reaches as far. */
const FAR = 5e4
/** Questions that are answered before the command is left. */
const ROUNDS = 5

/**
 * Lets chains of settled promises run on, then gives one turn to the event loop. It doesn't wait
 * for timers.
 */
const ticks = async () => {
  for (let i = 0; i < 4; i++) await Promise.resolve()
  await new Promise((resolve) => setImmediate(resolve))
}

/** An editor with its dialogs, and all that whoever sits at it is told. */
class Person {
  readonly editor = new FakeEditor(features)
  readonly heard: string[] = []

  constructor(things: readonly DbEntity[] = []) {
    const { editor, heard } = this
    // An empty text only clears a hint and doesn't count as something said.
    const hear = (text: string) => {
      if (text) heard.push(text)
    }
    const close = () => {}
    const dialogs = { showDialog: hear, showPanel: hear, closeDialog: close, closeAllDialog: close, closePanel: close }
    const entries: ExternalUIEntry[] = []
    const registerCmdExternalUI = (entry: ExternalUIEntry) => void entries.push(entry)
    // A feature gets no more than these two members here. One that needs others throws and is
    // passed over, but what it registered before that stays in entries.
    for (const { init } of features)
      try {
        init?.({ dialogs, registerCmdExternalUI } as never)
      } catch {
        // What fills the bars of a page.
      }
    const input = editor.inputViewController
    const hint = (text: string) => {
      input.hint = text
      hear(text)
    }
    // A hint is both kept, for the check in faultsOf(), and counted as heard.
    Object.assign(input, { updateDynamicHint: hint, updateCommandLineHint: hint })
    Object.assign(editor, { dialogs, getExternalUI: (name: string) => entries.filter(({ cmd }) => cmd === name) })
    // A question gets undefined for an answer, once its text is noted.
    setNotifier({ tell: hear, ask: async (id) => void hear(id) })
    // Their numbers are not given out again.
    const idOf = ({ attrs }: DbEntity, i: number) => String(attrs.id).replace(/\d+$/, String(10 + i))
    // The number at the end of an id gives way to 10 + i: '7' at index 2 becomes '12'. The order
    // of the things is kept, on which the last test relies.
    for (const [i, thing] of things.entries()) {
      const record = { ...thing.attrs, id: idOf(thing, i), cid: undefined }
      editor.drawing.addEntity(editor.drawing.createNormalEntity(thing.typeName, record))
    }
  }

  /** Messages, dialogs and steps. */
  get said(): number {
    const { heard, editor } = this
    return heard.length + editor.inputViewController.history.length + editor.drawing.operationHistory.actions.length
  }
  /** All that can be seen. */
  get signs(): string {
    // One string, so that two moments can be compared with ===. The settings belong to it because
    // a command may do nothing but switch one of them.
    const { inputViewController: input, activeCmd: command, drawing, systemSetting } = this.editor
    const { currentStage, startPos } = command?.jig ?? {}
    const { snapSetting, basicSystemSetting } = systemSetting
    const seen = [this.said, drawing.entities().length, drawing.selectSet.getSelectNum(), input.locks, input.prompt]
    return JSON.stringify([!command, currentStage, startPos, ...seen, snapSetting, basicSystemSetting])
  }

  answer(texts: readonly (readonly [text: string, key: string])[]): void {
    for (const [text, key] of texts) {
      this.editor.inputViewController.typeKeys(text)
      this.editor.key(key)
    }
  }
}

let things: readonly DbEntity[] = []
const errors: string[] = []
/**
 * Takes the arguments of console.error as well as the reason of a rejection; an Error is noted
 * with its stack.
 */
const note = (...args: unknown[]) => void errors.push(args.map((one) => String((one as Error)?.stack ?? one)).join(' '))

/** Shapes, and something of each discipline, as its own command draws it. */
async function drawPlan(): Promise<readonly DbEntity[]> {
  const { editor } = new Person()
  const look = { color: 'ByLayer', lineType: 'ByLayer' }
  editor.store('line', 1, { ...look, x1: 100, y1: 100, x2: 4100, y2: 100 })
  editor.store('line', 2, { ...look, x1: 4100, y1: 100, x2: 4100, y2: 3100 })
  editor.store('circle', 3, { ...look, cx: 600, cy: 600, radius: 80 })
  editor.store('rect', 4, { ...look, x: 150, y: 350, width: 100, height: 100, angle: 0 })
  const runs = ['drawWall', 'drawBeam', 'drawAirDuct', 'waterPipe', 'drawBridge']
  // Each is drawn from x 100 to 3100, on a height of its own: the first at y 500, the fifth at 500
  // + 400 * 4 = 2100.
  for (const [i, name] of runs.entries()) {
    await editor.triggerCmd(name)
    for (const x of [100, 3100]) {
      editor.click(x, 500 + 400 * i)
      await ticks()
    }
    while (editor.activeCmd) editor.key('Escape')
    await editor.settled()
  }
  return editor.drawing.entities()
}

beforeAll(async () => {
  // Loaded beforehand, since ticks() would be too short for an import within a run.
  await Promise.all(commands.map(({ cmd }) => 'load' in cmd && cmd.load()))
  things = await drawPlan()
  // Without this, a rejection that nobody handles would not be listed under the command that was
  // running.
  process.on('unhandledRejection', note)
}, 300_000)
afterAll(() => void process.off('unhandledRejection', note))

/** What is wrong with a command that is started and answered so; nothing when all is well. */
async function faultsOf(name: string, isSelected: boolean, answer: string): Promise<string[]> {
  const faults: string[] = []
  const person = new Person(things)
  const { editor } = person
  const { drawing, inputViewController: input } = editor
  // Selecting and moving the pointer come before the first look at the signs, so neither passes
  // for something that the command did.
  if (isSelected) drawing.selectSet.addEntities(drawing.entities(), null, true)
  editor.move(1000, 300)
  const before = person.signs
  await editor.triggerCmd(name)
  await ticks()
  const command = editor.activeCmd
  if (!command && person.signs === before) faults.push('ends at once, and says nothing')
  // Ends also when another command has taken over, since the answers are meant for the one that
  // was started.
  for (let round = 0; round < ROUNDS && command && editor.activeCmd === command; round++) {
    const [was, said, prompt] = [person.signs, person.said, input.prompt]
    person.answer(answers[answer])
    await ticks()
    // No change is not yet a fault: an empty prompt, a hint on show or the lone angle excuses it.
    const isSame = person.signs === was
    // A dialog that covers the drawing hears the keys itself.
    if (isSame && prompt && !input.hint && answer !== 'an angle') faults.push(`takes no notice at "${prompt}"`)
    // Stricter than the signs: only messages and steps count here, so a command that ends with
    // nothing but a changed selection is reported.
    if (!editor.activeCmd && person.said === said) faults.push(`ends without a word at "${prompt}"`)
    // The same answer would meet the same state again.
    if (isSame) break
    if (answer === 'Enter' || editor.activeCmd !== command) continue
    // A point for questions that want one, further on in each round: 1200, 400 first and 1600, 700
    // in the third.
    editor.click(1200 + 200 * round, 400 + 150 * round)
    await ticks()
  }
  // The limit turns a command that ignores Escape into a fault instead of an endless loop.
  for (let i = 0; i < 9 && editor.activeCmd; i++) editor.key('Escape')
  if (editor.activeCmd) faults.push('can’t be left')
  await ticks()
  for (const one of factors.includes(name) ? [] : drawing.entities()) {
    const { minX, minY, maxX, maxY } = one.bbox()
    const reach = Math.max(...[minX, maxX, minY, maxY].map(Math.abs))
    // Written as a negation so that NaN is caught too, which no comparison with FAR would find. A
    // box from -60000 to 100 reaches to 60000 and is reported.
    if (!one.isUnbounded && !(reach < FAR)) faults.push(`draws something that reaches to ${reach}: ${one.typeName}`)
  }
  return faults
}

test.each(Object.keys(answers))(
  'every command is answered by %s, and all that comes of it is seen or said',
  async (answer) => {
    vi.spyOn(console, 'error').mockImplementation(note)
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const wrong: string[] = []
    for (const { name } of commands)
      for (const isSelected of exceptions.has(name) ? [] : [false, true]) {
        // Emptied in place, because note() writes to this same array.
        errors.length = 0
        // A command that throws becomes one more fault, and the remaining ones are still tried.
        const faults = await faultsOf(name, isSelected, answer).catch((error: Error) => [String(error.stack)])
        // The first three lines of a stack are enough to find the place.
        const found = [...faults, ...errors].map((fault) => fault.split('\n').slice(0, 3).join(' '))
        wrong.push(...found.map((fault) => `${name}${isSelected ? ', selected' : ''}: ${fault}`))
      }
    // Compared only at the end, so that one run names all faults.
    expect(wrong).toEqual([])
  },
  300_000,
)

test('a command that changes one kind of object takes one that is selected', async () => {
  const tried: string[] = []
  const asking: string[] = []
  for (const { name, spec } of commands) {
    // Takes the first object of a kind that the command edits; commands without such an object are
    // left out.
    const index = things.findIndex(({ typeName }) => spec?.edits?.includes(typeName))
    if (index < 0) continue
    const { editor } = new Person(things)
    const { drawing, inputViewController: input } = editor
    // The index found in things holds here as well, since Person adds the copies in the same
    // order.
    drawing.selectSet.addEntities([drawing.entities()[index]], null, true)
    await editor.triggerCmd(name)
    await ticks()
    tried.push(name)
    // With an object already selected, a prompt that still asks for objects means that the
    // selection was not taken.
    if (/^help\.selectObjects/.test(input.prompt)) asking.push(name)
    while (editor.activeCmd) editor.key('Escape')
  }
  // Without this check the test would also pass if no command had been tried at all.
  expect(tried).toEqual(expect.arrayContaining(['updateWall', 'updateBeam', 'updateAirDuct', 'updateWaterPipe']))
  expect(asking).toEqual([])
})
