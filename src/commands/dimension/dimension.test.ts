/*
 * Drives the dimension commands through a fake editor as a user would, with typed texts and
 * clicked places, and compares what is shown, stored and tied. Before each test a new editor gets
 * the features, a small radius kind declared here and one line with id 1 that many tests measure.
 * place runs a command, made finds the dimension stored last, and places gives its three points
 * rounded. Commits are asynchronous, so tests wait for editor.settled() before they undo.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import erase from '#commands/modify/erase/feature.ts'
import rotate from '#commands/modify/rotate/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbAlignedDimension } from '#database/entities/dimension/aligned/alignedDimension.ts'
import type { Tie } from '#database/entities/dimension/following.ts'
import { createDefaultDimensionStyle } from '#database/styles/dimensionStyles.ts'
import { createDefaultTextStyle, createTextStyle, setCurrentTextStyle } from '#database/styles/textStyles.ts'
import type { DbTextStyle } from '#database/entities/text/textStyle.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import type { CircleRecord } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { DbViewport, type ViewportAttrs } from '#database/entities/viewport/viewport.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { DimensionBaseCmd } from './dimensionCmd.ts'
import feature from './feature.ts'
import type { DimensionKind } from './kind.ts'
import { paperRatio } from '../draw/paperRatio.ts'
import { paperSizes } from './paperSizes.ts'

const { AlignedDimension, Line, PolylinePlus, RotatedDimension } = ObjectNameEnum

/** From the centre of a circle to its right or, by a keyword, to its top. */
class Radius extends DbAlignedDimension {
  static override readonly typeName: string = ObjectNameEnum.RadialDimension
  static override readonly drawingAttributeName = 'radialDimensions'
  static override readonly measuredPoints = []
  /**
   * Reads the first tied entity as a circle and puts the second point at its right, whatever was
   * chosen when the dimension was drawn. The dimension line stays where it is.
   */
  override followEntities(ties: readonly Tie[]) {
    const { cx: x, cy: y, radius } = ties[0].entity.attrs as unknown as CircleRecord
    this.replaceAttrs({ ...this.attrs, linePoint1: { x, y }, linePoint2: { x: x + radius, y } })
    return []
  }
}
const radius: DimensionKind = {
  commitName: 'RadiusCmd',
  layerFunction: 'DIMENSION',
  // Gets the answers so far: without a pick it asks for a circle, with a pick but no place it asks
  // for the dimension line, and with both it returns undefined, which ends the questions.
  next: ([picked, placed]) => {
    if (!picked) return { ask: 'noun.circle', picks: ['circle'] }
    const top = { intlId: 'noun.top', abbreviation: 'U', choose: { isUp: true } }
    return placed ? undefined : { ask: 'cmd.dimension.dimensionLinePosition', isPlacing: true, choices: [top] }
  },
  // Anything but a circle gives undefined, hence no dimension. For a circle at (700, 300) with
  // radius 50 the second point is (750, 300), or (700, 350) once the keyword has set isUp.
  build([picked], { chosen }, { point }) {
    if (picked?.curve?.typeName !== 'circle') return undefined
    const { cx: x, cy: y, radius: r } = picked.curve
    const linePoint2 = chosen.isUp ? { x, y: y + r } : { x: x + r, y }
    return { typeName: Radius.typeName, linePoint1: { x, y }, linePoint2, dimLinePoint: point }
  },
}
class RadiusCmd extends DimensionBaseCmd {
  readonly kind = radius
}
/**
 * Has the shape of a feature, so the editor takes this class and command in along with the real
 * ones.
 */
const added = { classes: [Radius], commands: [{ name: 'radius', cmd: RadiusCmd }] }

let editor: FakeEditor
let line: DbEntity

beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, feature, erase, rotate, added])
  editor.drawing.fontStore = tinyFonts()
  // 300 across and 400 up, so 500 long with the direction (0.6, 0.8), which keeps the expected
  // places whole numbers.
  line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 400, y2: 500 })
})

type Act = string | [x: number, y: number]

/** Texts are typed, places clicked. */
async function place(command: string, acts: Act[]): Promise<void> {
  await editor.triggerCmd(command)
  // Only the start of the command is awaited; the acts then follow one another without a pause.
  for (const act of acts) typeof act === 'string' ? editor.type(act) : editor.click(...act)
}
const isDimension = ({ typeName }: DbEntity) => typeName === AlignedDimension || typeName === RotatedDimension
/**
 * The cast hides that this is undefined while no dimension is stored, which some tests expect.
 */
const made = () => editor.drawing.entities().findLast(isDimension) as DbEntity
/**
 * Six decimals take away the noise of floating point, and adding 0 turns -0 into 0, since toEqual
 * tells the two apart.
 */
const round = (value: number) => Math.round(value * 1e6) / 1e6 + 0
const places = ({ attrs }: DbEntity) =>
  [attrs.linePoint1, attrs.linePoint2, attrs.dimLinePoint].map(({ x, y }) => [round(x), round(y)])

const ends: [Act, Act] = [
  [100, 100],
  [400, 500],
]

// Seen from the first end, (210, 330) is (110, 230); across the line, along (-0.8, 0.6), that is
// -88 + 138 = 50. A rotated dimension takes its direction from the side of the click: at (250,
// 700) it is level and ends at y = 700, at (600, 300) it is upright and ends at x = 600.
test.each([
  // The line is 500 long and rises by 4 in 3, so that 50 beside it is (-40, 30).
  { command: 'alignedDimension', of: 'clicked', acts: [...ends, [210, 330]], end: [360, 530] },
  { command: 'alignedDimension', of: 'typed', acts: ['100,100', '#400,500', '#210,330'], end: [360, 530] },
  { command: 'alignedDimension', of: 'a picked line', acts: ['', [250, 300], [210, 330]], end: [360, 530] },
  { command: 'rotatedDimension', of: 'over the line', acts: [...ends, [250, 700]], end: [400, 700], turn: 0 },
  { command: 'rotatedDimension', of: 'beside the line', acts: [...ends, [600, 300]], end: [600, 500], turn: 90 },
] as { command: string; of: string; acts: Act[]; end: [number, number]; turn?: number }[])(
  '$command, $of: what was shown is stored, and follows the line',
  async ({ command, acts, end, turn }) => {
    await place(command, acts.slice(0, -1))
    // For a typed last act these are merely its first two characters, and they are not used.
    const [x, y] = acts.at(-1) as [number, number]
    if (typeof acts.at(-1) === 'string') editor.type(acts.at(-1) as string)
    else {
      // The pointer moves there before the click, so that the preview can be compared with what is
      // stored afterwards.
      editor.move(x, y)
      const [shown] = [...editor.previews].filter(isDimension)
      expect(places(shown)).toEqual([[100, 100], [400, 500], end])
      editor.click(x, y)
    }
    expect(places(made())).toEqual([[100, 100], [400, 500], end])
    if (turn !== undefined) expect(round((made().attrs.rotation * 180) / Math.PI)).toBe(turn)
    expect([editor.previews.size, editor.activeCmd]).toEqual([0, undefined])
    const [association] = editor.drawing.dimAssocs
    // Both measured points refer to the line, and the dimension and the line each name the
    // association in their reactorIds. Following and erasing are tested on this link in both
    // directions.
    expect(association.attrs.osnapPointRefs).toEqual([{ assocIds: [line.id] }, { assocIds: [line.id] }])
    expect([made().attrs.reactorIds, line.attrs.reactorIds]).toEqual([[association.selId], [association.selId]])
    await editor.settled()
    // A single batch holds the dimension and its ties, so one undo removes both. Its name comes
    // from the command: alignedDimension gives AlignedDimensionCmd.
    expect(editor.batches).toEqual([`${command[0].toUpperCase()}${command.slice(1)}Cmd`])
    await editor.undo()
    expect([made(), line.attrs.reactorIds ?? []]).toEqual([undefined, []])
  },
)

test('an erased dimension leaves nothing behind, and undo brings all of it back', async () => {
  await place('alignedDimension', [...ends, [210, 330]])
  await editor.settled()
  const dimension = made()
  editor.drawing.selectSet.addEntities([dimension])
  editor.triggerCmd('destroy')
  await editor.settled()
  // Erasing the dimension also takes the association away and its id out of the line, which itself
  // stays.
  expect([editor.drawing.dimAssocs, line.attrs.reactorIds]).toEqual([[], []])
  await editor.undo()
  // made() is asked anew, while dimension still holds the ids from before the erasing. The line
  // must name the same association as the restored dimension.
  expect([made().attrs.reactorIds, line.attrs.reactorIds]).toEqual([
    dimension.attrs.reactorIds,
    made().attrs.reactorIds,
  ])
  expect((made() as DbAlignedDimension).getAssociatedEntities()).toEqual([line])
})

const written = () => (made() as DbAlignedDimension).getDimensionText()

test('a typed length is the distance from the measured line; text and its angle by keywords', async () => {
  await place('alignedDimension', [...ends, 't', 'L = <>', 'a', '30', [210, 330]])
  expect([written(), made().attrs.textRotate]).toEqual(['L = <>', 30])
  // The second dimension is drawn without keywords, to show that the text of the first is not
  // carried over. With the pointer above at (300, 900) it is level, and the typed 25 counts from
  // the second end: 500 + 25 = 525.
  await place('rotatedDimension', ends)
  editor.move(300, 900)
  editor.type('25')
  expect(places(made())[2]).toEqual([400, 525])
  expect(written()).toBe('')
})

test.each([99, 101])(
  'a typed length with the pointer at rest on a picked line, at %i, goes to the usual side',
  async (y) => {
    // The line is level at y = 100, so the pointer rests 1 below or 1 above it. Either way the 25
    // goes upwards, to 125: so close to the line the pointer does not choose the side.
    editor.store(Line, 2, { x1: 600, y1: 100, x2: 900, y2: 100 })
    await place('alignedDimension', ['', [700, y], '25'])
    expect(places(made())[2]).toEqual([900, 125])
  },
)

test('the text is written in the drawing where there is an editor; the value in it goes on being measured', async () => {
  let request: any
  let done: any
  // Keeps what the command hands to the text editor, so that the test can play the user: request
  // is what is to be edited, done reports the result.
  const showModal = (asked: unknown, changed: unknown) => ([request, done] = [asked, changed])
  editor.externalUI = [{ cmd: 'alignedDimension', externalUI: { showModal } }]
  await place('alignedDimension', ends)
  editor.move(210, 330)
  editor.type('t')
  expect(deltaText(request.attrs.delta)).toBe('500')
  // The 500 in the new text is the measured value, so it is stored as <> and goes on following the
  // length; only the word after it is fixed. The doubled font size arrives as a height of 7.
  const delta = deltaOf('500 long')
  expect(request.updatePreview({ ...request.attrs, delta, inEdit: true }).parseText()).toBe('500 long')
  done({ ...request.attrs, delta, fontSize: 2 * request.attrs.fontSize }, 'apply')
  editor.click(210, 330)
  expect([written(), made().attrs.dimensionInfo.text]).toEqual(['<> long', { height: 7 }])
})

test('a typed place is one, also while the pointer rests on what is measured', async () => {
  // The pointer is not moved here at all. The dimension line takes its height from the typed
  // place, -1500, and its end from the second point, x = 6000.
  await place('rotatedDimension', ['0,0', '#6000,0', '#3000,-1500'])
  expect(places(made()).at(-1)).toEqual([6000, -1500])
})

test('a dimension keeps the letters that were current when it was drawn', async () => {
  const { drawing } = editor
  await createDefaultTextStyle(drawing)
  const letters = () => (made() as DbAlignedDimension).getDimensionStyleInfo().getText().textStyleId
  await place('alignedDimension', [...ends, [210, 330]])
  const large = await createTextStyle(drawing, null, { name: 'large', current: true, textSize: 10 } as never)
  await editor.settled()
  expect(letters()).toBe(drawing.getStandardTextStyleId())
  await place('alignedDimension', [...ends, [210, 330]])
  // The new style is current by now, so the second dimension has it; the first was checked above
  // to have kept the standard one.
  expect([letters(), drawing.getCurrentTextStyleId()]).toEqual([large.selId, large.selId])
  await setCurrentTextStyle(drawing, null, drawing.getStandardTextStyle() as DbTextStyle)
  await editor.settled()
  // made() is still the second dimension: making another style current again does not reach back
  // to it.
  expect(letters()).toBe(large.selId)
})

test('what gives no dimension is refused, and the question stays', async () => {
  // Nothing lies at (700, 700), so the pick is refused. The click on the line that follows answers
  // the same question, and Escape then drops the command.
  await place('rotatedDimension', ['', [700, 700]])
  expect(editor.inputViewController.hint).toBe('tips.draw.impossible')
  editor.click(250, 300)
  editor.key('Escape')
  // Two equal points have no direction between them. After this refusal and the unreadable text
  // the command still takes a proper second point, and Enter without a place for the line ends it
  // with nothing stored.
  await place('alignedDimension', [ends[0], ends[0]])
  expect(editor.inputViewController.hint).toBe('tips.draw.impossible')
  editor.type('abc')
  expect(editor.inputViewController.hint).toBe('noun.inputErr')
  editor.click(400, 500)
  editor.key('Enter')
  expect([editor.activeCmd, made(), editor.previews.size, editor.batches]).toEqual([undefined, undefined, 0, []])
})

test('of lines that meet in a corner the measured one is followed; a segment of an outline like a line', async () => {
  // These two lines share the ends (100, 100) and (400, 500) with the measured line, one each, so
  // the place alone would not tell which entity is meant.
  editor.store(Line, 2, { x1: 100, y1: 100, x2: 100, y2: 900 })
  editor.store(Line, 3, { x1: 400, y1: 500, x2: 900, y2: 500 })
  await place('alignedDimension', [...ends, [210, 330]])
  const refs = () => editor.drawing.dimAssocs.at(-1)?.attrs.osnapPointRefs
  expect(refs()).toEqual([{ assocIds: [line.id] }, { assocIds: [line.id] }])
  const segment = (x1: number, y1: number, x2: number, y2: number) => ({
    type: 'line',
    startPoint: { x: x1, y: y1 },
    endPoint: { x: x2, y: y2 },
  })
  const outline = editor.store(PolylinePlus, 4, {
    dataArray: [segment(600, 100, 800, 100), segment(800, 100, 800, 300)],
  })
  // The pick at (800, 200) hits the upright second segment, so its ends are measured and not those
  // of the whole outline. The tie nevertheless names the outline, as a segment is no entity.
  await place('rotatedDimension', ['', [800, 200], [850, 200]])
  expect(places(made())).toEqual([
    [800, 100],
    [800, 300],
    [850, 300],
  ])
  expect(refs()).toEqual([{ assocIds: [outline.id] }, { assocIds: [outline.id] }])
})

test('what is measured in a block follows the block', async () => {
  const { drawing } = editor
  const block = drawing.createExtract({
    id: `33:${'0'.repeat(32)}:8`,
    name: 'desk',
    nestedEntities: [{ typeName: Line, x1: 0, y1: 0, x2: 60, y2: 0 }],
  })
  drawing.extracts.push(block)
  const attrs = { extractId: block.selId, position: { x: 600, y: 600 }, sx: 1, sy: 1, rotate: 0 }
  // With the block at (600, 600) its inner line runs from there to (660, 600), which gives the
  // pick and the typed ends below.
  const desk = editor.store(ObjectNameEnum.BlockReference, 5, attrs)
  // Picked in the block, then by its ends.
  await place('alignedDimension', ['', [630, 600], [630, 650]])
  await place('rotatedDimension', ['#600,600', '#660,600', [630, 650]])
  editor.drawing.selectSet.addEntities([desk])
  editor.triggerCmd('rotate')
  for (const text of ['#600,600', '90']) editor.type(text)
  const [first, second] = [AlignedDimension, RotatedDimension].flatMap((type) => drawing.getModelsByTypeName(type))
  // A quarter turn about (600, 600) takes the offset (60, 0) to (0, 60), and that of the dimension
  // line, (60, 50), to (-50, 60), hence (550, 660).
  expect(places(first)).toEqual([
    [600, 600],
    [600, 660],
    [550, 660],
  ])
  expect(places(second).slice(0, 2)).toEqual(places(first).slice(0, 2))
})

test('a kind may pick a curve, have words of its own, and take its points anew from the curve', async () => {
  const circle = editor.store(ObjectNameEnum.Circle, 2, { cx: 700, cy: 300, radius: 50 })
  await place('radius', [[750, 300], 'u', [800, 400]])
  const [dimension] = editor.drawing.getModelsByTypeName(Radius.typeName)
  expect(places(dimension)).toEqual([
    [700, 300],
    [700, 350],
    [800, 400],
  ])
  expect(dimension.layer?.attrs.name).not.toBe('0')
  // Changes the circle in a transaction of its own, outside any command: the dimension must follow
  // on commit.
  const change = new BatchRequestTransaction(editor.drawing)
  circle.replaceAttrs({ ...circle.attrs, radius: 80 } as typeof circle.attrs)
  change.updateEntity(circle)
  await change.commit('palette')
  // 700 + 80 = 780, at the height of the centre: followEntities goes to the right, although the
  // dimension was drawn to the top.
  expect(places(dimension)[1]).toEqual([780, 300])
})

test('in a turned coordinate system level and upright are those of the user', async () => {
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 6 })
  await place('rotatedDimension', [
    [100, 100],
    [300, 100],
    [100, 273],
  ])
  const { linePoint1, linePoint2, rotation } = made().attrs
  expect([linePoint1, linePoint2]).toEqual([
    { x: 100, y: 100 },
    { x: 300, y: 100 },
  ])
  expect(rotation).toBeCloseTo(Math.PI / 6)
  // Level for the user is 30 degrees in the drawing, so of the 200 between the points only the
  // part along that direction is measured, about 173.2.
  expect((made() as DbAlignedDimension).toGeoDimension().getMeasurement()).toBeCloseTo(200 * Math.cos(Math.PI / 6))
})

test('letters are as high on a sheet as the printed model has them', async () => {
  const { drawing } = editor
  drawing.updateAttrs((draft) => void (draft.systemVariable = { drawingRatio: 100 }))
  const { selId } = await createDefaultDimensionStyle(drawing)
  const sizes = () => paperSizes(drawing, selId, { text: { height: 5 } })
  expect(sizes()).toEqual({ text: { height: 5 } })
  // A layout without a viewport stands for a bare sheet. There dimScale is set to 1, and the
  // drawing ratio, 100 or 50, makes no difference.
  vi.spyOn(drawing, 'activeLayout', 'get').mockReturnValue({} as typeof drawing.activeLayout)
  expect(sizes()).toEqual({ text: { height: 5 }, fit: { dimScale: 1 } })
  // So does a style for another ratio.
  drawing.updateAttrs((draft) => void (draft.systemVariable = { drawingRatio: 50 }))
  expect(sizes()).toEqual({ text: { height: 5 }, fit: { dimScale: 1 } })
  // Through a viewport of 1:20 the model is seen larger.
  const activeViewport = new DbViewport({ height: 100, innerHeight: 2000 } as ViewportAttrs, drawing)
  // The viewport shows 2000 units of the model on a height of 100, so the scale is 2000 / 100 =
  // 20, for dimScale and paperRatio alike.
  vi.spyOn(drawing, 'activeLayout', 'get').mockReturnValue({ activeViewport } as unknown as typeof drawing.activeLayout)
  expect([sizes(), paperRatio(drawing)]).toEqual([{ text: { height: 5 }, fit: { dimScale: 20 } }, 20])
})

test('without the setting nothing is tied; a command may bring its own style', async () => {
  const { basicSystemSetting } = editor.systemSetting
  // Must be switched off before the dimension is drawn: then neither an association nor a reactor
  // id comes about, though the points lie on the ends of the line.
  basicSystemSetting.regular.associativeDimensions = false
  await editor.triggerCmd('alignedDimension', { styleID: 'own' })
  for (const [x, y] of [...ends, [210, 330]] as [number, number][]) editor.click(x, y)
  expect([made().attrs.styleId, made().attrs.reactorIds, editor.drawing.dimAssocs]).toEqual(['own', undefined, []])
})

// Take the turn from each expected angle and 0 or 90 is left, which is how the text looks on the
// screen. At a turn of 90, for example, 180 is read as 90 and 90 as 0.
test.each([
  { turn: 0, angles: [0, 90] },
  { turn: 90, angles: [180, 90] },
  { turn: 180, angles: [180, 270] },
])('in a plan turned by $turn degrees no text stands upside down', async ({ turn, angles }) => {
  // The same turn is given twice, in radians as currentAngle and in degrees as currentRotate.
  Object.assign(editor.drawingView.coordinate, { currentAngle: (turn * Math.PI) / 180, currentRotate: turn })
  const placeAt = async (end: [number, number], line: [number, number]) => {
    await place('alignedDimension', [[300, 300], end, line])
    return Math.round((made() as DbAlignedDimension).toGeoDimension().getTextAngle())
  }
  expect([await placeAt([600, 300], [600, 400]), await placeAt([300, 600], [400, 600])]).toEqual(angles)
})
