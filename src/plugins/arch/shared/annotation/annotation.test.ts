/*
 * Defines two small symbols and checks that their architecture texts keep in step with the record
 * they are written from. The slope mark places its texts beside a line, while the bubble builds
 * them from its properties. The first group works in a fake editor: it changes a symbol, reads its
 * texts back through textsOf or lettersOf, and often commits and undoes. The second group opens
 * several clients on a test server and compares what they hold. Editors and clients get tinyFonts
 * before their texts are read.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { feature } from '#common/feature.ts'
import clipboard from '#commands/edit/clipboard/feature.ts'
import multiTextCommands from '#commands/draw/multiText/feature.ts'
import moveVertex from '#commands/modify/moveVertex/feature.ts'
import { getCopyDataFromEntities } from '#commands/edit/clipboard/copyData.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { textBesideLine } from '#plugins/shared/leaders/textPlaces.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../feature.ts'
import { LayerTranslateKeyEnum } from '../layers.ts'
import type { DbArchText } from '../texts/archText.ts'
import { DbDimensionWithArchText } from './archTextDimension.ts'
import { GeoSymbolDimension } from './geoSymbolDimension.ts'
import type { SymbolDimensionAttrs } from './symbolDimension.ts'
import { DbSymbolWithTexts } from './symbolWithTexts.ts'
import { archTextRecord } from './writings.ts'

// The example of docs/architecture-annotations.md.
interface SlopeMarkAttrs extends SymbolDimensionAttrs {
  start: Point
  end: Point
  slope: string
  remark: string
  /** On paper, like all sizes. */
  arrowSize: number
}

/** An arrow that points downhill. */
class GeoSlopeMark extends GeoSymbolDimension<SlopeMarkAttrs> {
  override get entities(): DbEntity[] {
    const { start, end, arrowSize, drawingRatio } = this.attrs
    // Sizes are kept as on paper and multiplied by drawingRatio to get drawing units: an arrowSize
    // of 3 at a ratio of 100 gives 300.
    const arrow = this.createArrowModel(end, directionAngle(start, end), arrowSize * drawingRatio, 'closedFilled')
    return [this.createLineModel(start, end), ...arrow]
  }
}

/**
 * The position in writings ties everything together: text 0 shows slope and takes the first place
 * of textPlaces, text 1 shows remark and takes the second. Changing the order of one without the
 * other would swap the places.
 */
class DbSlopeMark extends DbDimensionWithArchText<SlopeMarkAttrs> {
  static override readonly typeName = 'slopeMark'
  static override readonly points = ['start', 'end']
  static override readonly layerKey = LayerTranslateKeyEnum.ARROW_DIMENSION
  /**
   * With an empty remark only one text is made, since texts are created up to the last writing
   * that has content. The second one appears once remark is filled.
   */
  static override readonly defaultAttrs = { slope: '2%', remark: '', arrowSize: 3 }
  static override readonly sizes = ['fontSize', 'arrowSize']
  /**
   * Beyond font size, colour, text style and ratio, the format painter copies just what is named
   * here.
   */
  static override readonly looks = ['arrowSize']
  static override readonly writings = [{ content: 'slope' }, { content: 'remark' }]

  override toGeoSymbolDimension() {
    return new GeoSlopeMark(this.attrs, this._drawing)
  }
  /** One above the arrow, one below it. */
  protected override textPlaces() {
    const { start, end, fontSize, drawingRatio } = this.attrs
    // The gap grows with the letters: 0.3 × 3 × 100 = 90 units for the usual record. The expected
    // positions below rest on this number.
    const gap = 0.3 * fontSize * drawingRatio
    return [textBesideLine(start, end, { gap }), textBesideLine(start, end, { gap, isBelow: true })]
  }

  override getGripPoints(): GripPoint[] {
    return [this.attrs.start, this.attrs.end]
  }
  override moveGripPointsAt(index: number, { x, y }: Point): void {
    // Builds a new record instead of writing into the old one. Texts are placed anew when the
    // record is another object than the one they last showed, so a change in place would leave
    // them behind.
    this.replaceAttrs({ ...this.attrs, [index ? 'end' : 'start']: { x, y } })
  }
  override getProperty() {
    const items = [
      lengthItem('arrowSize', 'noun.arrowsSize'),
      lengthItem('associatedTextHeight', 'wsd.common.textHeight'),
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
}

interface BubbleProps {
  center: Point
  radius: number
  number: string
  rows: { text: string }[]
  drawingRatio: number
}

/** A number in a circle, and what is listed below it. */
class DbBubble extends DbSymbolWithTexts<BubbleProps> {
  static override readonly typeName = 'bubble'
  static override readonly points = ['center']
  /**
   * A bubble made with rows alone takes the rest from here, so its number reads '1' and its circle
   * has a radius of 5 × 100 = 500 units.
   */
  static override readonly defaultProps = {
    center: { x: 0, y: 0 },
    radius: 5,
    number: '1',
    rows: [],
    drawingRatio: 100,
  }
  static override readonly writings = [{ content: 'number' }, { content: 'rows.0.text' }]
  static override readonly looks = ['radius']

  override buildTemplateEntitiesAttributes({ center, number, rows, drawingRatio, radius }: BubbleProps) {
    // The writing is the path of the property that a text shows, such as 'rows.1.text'. An edited
    // text finds its way back to the property by it.
    const text = (writing: string, content: string, y: number) =>
      archTextRecord({ writing, content, drawingRatio, fontSize: 3 }, { position: { x: center.x, y }, rotate: 0 })
    // The order here is the index by which texts are edited: 0 is the number, 1 the first row, 2
    // the second. Rows stand 1000 units apart whatever the ratio, while the circle scales with it.
    return [
      { typeName: 'circle', cx: center.x, cy: center.y, radius: radius * drawingRatio },
      text('number', number, center.y),
      ...rows.map((row, i) => text(`rows.${i}.text`, row.text, center.y - 1000 * (i + 1))),
    ]
  }
}

const features = [...dimensionFeatures, shared, feature({ customClasses: [DbSlopeMark, DbBubble] })]
/**
 * Has no remark, so a mark made from it carries a single text, in the middle of the line at 2000
 * and 90 above it.
 */
const record = { start: { x: 0, y: 0 }, end: { x: 4000, y: 0 }, slope: '3F平面', drawingRatio: 100, fontSize: 3 }

const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]
/**
 * Asking for the texts is what brings them up to date with the record. Height is given in drawing
 * units, 3 × 100 = 300, so a change of font size and one of ratio both show in it.
 */
const textsOf = (mark: DbEntity) =>
  (mark as DbSlopeMark).getArchTexts().map(({ attrs, customedProps }) => ({
    text: customedProps.content,
    at: round(attrs.position),
    turned: Math.round(attrs.rotate),
    height: Math.round(customedProps.fontSize * customedProps.drawingRatio),
  }))
/**
 * Reads the letters of the laid-out model, not the stored content, so a layout that was kept too
 * long shows up here even when textsOf is right.
 */
const lettersOf = (mark: DbEntity) => (mark as DbSlopeMark).getMultiTexts().map((text) => text.getNormalString())

describe('an annotation with texts', () => {
  let drawing: DbDrawing
  let editor: FakeEditor
  beforeEach(() => {
    editor = new FakeEditor([...features, clipboard, multiTextCommands, moveVertex])
    drawing = editor.drawing
    drawing.fontStore = tinyFonts()
  })
  const commit = async (fill: (t: BatchRequestTransaction) => void) => {
    const t = new BatchRequestTransaction(drawing)
    fill(t)
    await t.commit('test')
  }
  const newMark = async (attrs: object = {}) => {
    let mark!: DbSlopeMark
    await commit((t) => {
      // fill runs synchronously inside commit, so mark is assigned before the commit is awaited.
      mark = t.newEntity<DbSlopeMark>('slopeMark', { ...record, ...attrs })
    })
    return mark
  }

  test('draws what its record says, on its own layer', async () => {
    const mark = await newMark({ remark: 'A' })
    expect(textsOf(mark)).toEqual([
      { text: '3F平面', at: [2000, 90], turned: 0, height: 300 },
      { text: 'A', at: [2000, -90], turned: 0, height: 300 },
    ])
    expect(lettersOf(mark)).toEqual(['3F平面', 'A'])
    expect(mark.layer?.name).toBe('VCH_ARROW')
    const renderer = recordingRenderer()
    mark.draw(renderer, renderOptions)
    expect(renderer.ops().length).toBeGreaterThan(3)
    // The text starts 90 above the line and is 300 high, while the line itself lies at 0. Passing
    // 300 means that the texts count towards the box.
    expect(mark.bbox().maxY).toBeGreaterThan(300)
  })

  // Each row changes the same mark and names where its text must be. Scaling by 2 doubles the gap
  // to 180 and the height to 600; a ratio of 50 halves them to 45 and 150; a height of 5 makes the
  // gap 0.3 × 5 × 100 = 150. A ratio of 0 must change nothing.
  test.each<[string, (mark: DbSlopeMark) => void, object]>([
    ['moved', (mark) => mark.translate({ x: 100, y: 50 }), { at: [2100, 140], turned: 0, height: 300 }],
    // Upside down it is turned to be read.
    ['turned', (mark) => mark.rotate(Math.PI, { x: 0, y: 0 }), { at: [-2000, 90], turned: 0, height: 300 }],
    ['upright', (mark) => mark.rotate(Math.PI / 2), { at: [-90, 2000], turned: 90, height: 300 }],
    ['scaled', (mark) => mark.scale({ x: 0, y: 0 }, 2), { at: [4000, 180], turned: 0, height: 600 }],
    ['mirrored', (mark) => mark.mirror({ x: 0, y: 0 }, { x: 0, y: 1 }), { at: [-2000, 90], turned: 0, height: 300 }],
    ['at 1:50', (mark) => mark.setProperty('drawingRatio', 50), { at: [2000, 45], turned: 0, height: 150 }],
    ['without a scale', (mark) => mark.setProperty('drawingRatio', 0), { at: [2000, 90], turned: 0, height: 300 }],
    ['dragged', (mark) => mark.moveGripPointsAt(1, { x: 6000, y: 0 }), { at: [3000, 90], turned: 0, height: 300 }],
    ['higher', (mark) => mark.setProperty('associatedTextHeight', 5), { at: [2000, 150], turned: 0, height: 500 }],
  ])('%s its text stays readable and in its place', async (_how, change, expected) => {
    const mark = await newMark()
    change(mark)
    expect(textsOf(mark)).toEqual([{ text: '3F平面', ...expected }])
    // The change was made on the object itself; only this commit gives the undo below something to
    // take back.
    await commit((t) => t.updateEntity(mark))
    expect(lettersOf(mark)).toEqual(['3F平面'])
    await editor.commitUndo()
    expect(textsOf(mark)).toEqual([{ text: '3F平面', at: [2000, 90], turned: 0, height: 300 }])
    expect(mark.attrs).toMatchObject(record)
  })

  test('is written in place, where a text is a child and an attribute alike', async () => {
    const mark = await newMark()
    const open = async (delta?: string) => {
      let done!: (attrs: object, type: string) => void
      let preview: DbEntity | undefined
      let shown: string[][] = []
      // Stands in for the text editor. It keeps the callback so that the test can finish later,
      // and reads the previews right away, while the text is being edited.
      const showModal = vi.fn((request, changed) => {
        done = (attrs, type) => changed({ ...request.attrs, ...attrs }, type)
        preview = request.updatePreview({ ...request.attrs, delta: delta ?? request.attrs.delta })
        shown = [...editor.previews].map(lettersOf)
      })
      editor.externalUI = [{ cmd: 'any', externalUI: { showModal } }]
      editor.triggerCmd('updateMultiText', { entity: mark })
      expect(preview).toBeDefined()
      // What is typed shows at once.
      expect(shown).toEqual([[delta === undefined ? '3F平面' : '5%']])
      // Applying without a new delta must send no batch, which the count of batches below checks;
      // a changed text sends exactly one.
      done(delta === undefined ? {} : { delta }, 'apply')
      await editor.settled()
    }
    const sent = editor.batches.length
    await open()
    expect([editor.batches.length, textsOf(mark)[0].text]).toEqual([sent, '3F平面'])
    await open(deltaOf('5%'))
    expect([mark.attrs.slope, textsOf(mark)[0].text, lettersOf(mark)]).toEqual(['5%', '5%', ['5%']])
    expect(editor.batches.length).toBe(sent + 1)
    await editor.commitUndo()
    expect([mark.attrs.slope, lettersOf(mark)]).toEqual(['3F平面', ['3F平面']])
  })

  test('commands show it as it will be, and Esc puts it back with its texts', async () => {
    const mark = await newMark({ remark: 'A' })
    const before = textsOf(mark)
    const drag = () => {
      editor.triggerCmd('moveVertex', { entity: mark, index: 1, gripPoint: mark.attrs.end })
      editor.move(0, 2000)
      editor.move(0, 4000)
    }
    drag()
    const [shown] = editor.previews
    // The end has moved to (0, 4000), so the line is upright: its middle is (0, 2000) and the text
    // lies 90 to the left, turned by 90 degrees.
    expect(textsOf(shown ?? mark)[0]).toEqual({ text: '3F平面', at: [-90, 2000], turned: 90, height: 300 })
    editor.key('Escape')
    // The texts have their own changed state, so it isn't enough that the mark itself is back.
    expect([textsOf(mark), mark.isChanged, mark.getArchTexts().some((text) => text.isChanged)]).toEqual([
      before,
      false,
      false,
    ])
    drag()
    editor.click(0, 4000)
    await editor.settled()
    expect(textsOf(mark).map(({ at }) => at)).toEqual([
      [-90, 2000],
      [90, 2000],
    ])
    await editor.commitUndo()
    expect(textsOf(mark)).toEqual(before)
  })

  test('stands in a block as it stands in the drawing, and turns with it', async () => {
    const mark = await newMark()
    let reference!: DbBlockReference
    await commit((t) => {
      const options = { blockName: 'marks', basePoint: { x: 0, y: 0 }, entities: [mark], sx: 1, sy: 1 }
      const made = createDbExtractInTransaction(t, options, drawing)
      drawing.addExtract(made.extract)
      reference = made.blockReference as DbBlockReference
    })
    const inside = () => textsOf(reference.entities()[0])
    expect(inside()).toEqual([{ text: '3F平面', at: [2000, 90], turned: 0, height: 300 }])
    reference.scale({ x: 0, y: 0 }, 2)
    reference.rotate(Math.PI, { x: 0, y: 0 })
    // Inside a block the text turns with the reference and isn't made upright again: (2000, 90)
    // doubled is (4000, 180), and half a turn makes that (-4000, -180).
    expect(inside()).toEqual([{ text: '3F平面', at: [-4000, -180], turned: 180, height: 600 }])
    const renderer = recordingRenderer()
    reference.draw(renderer, renderOptions)
    expect(renderer.ops().length).toBeGreaterThan(1)
  })

  test('copies keep their texts; a painted one takes sizes and not the writing', async () => {
    const mark = await newMark({ remark: 'A' })
    const other = await newMark({ slope: 'B', fontSize: 5 })
    const copy = mark.clone()
    copy.translate({ x: 0, y: 1000 })
    expect(textsOf(copy).map(({ text, at }) => [text, at])).toEqual([
      ['3F平面', [2000, 1090]],
      ['A', [2000, 910]],
    ])
    // The copy has its own texts; moving them must leave those of the original where they were.
    expect(textsOf(mark)[0].at).toEqual([2000, 90])
    expect(lettersOf(mark.getIncrementTextEntity(1, 'B'))).toEqual(['3F平面', 'B'])
    mark.format(other)
    expect(textsOf(mark).map(({ text, height }) => [text, height])).toEqual([
      ['3F平面', 500],
      ['A', 500],
    ])
    expect(mark.checkSimilar(other)).toBe(false)
    expect(mark.explodeModel().map(({ typeName }) => typeName)).toEqual(['line', 'hatch', 'archText', 'archText'])
  })

  test('a symbol that builds its texts hands them to the parameters that they show', async () => {
    let bubble!: DbBubble
    const customedProps = { rows: [{ text: 'A' }, { text: 'B' }] }
    await commit((t) => {
      bubble = t.newEntity<DbBubble>('bubble', { customedProps })
    })
    const read = (one: DbBubble) => one.getEditTexts().map((text) => text.getNormalString())
    expect(read(bubble)).toEqual(['1', 'A', 'B'])
    // Index 2 is the second row, which writings doesn't list; the path in the built text leads to
    // it.
    bubble.replaceAttrs(bubble.getAttrsAfterChangingText({ delta: deltaOf('C') }, 2))
    expect([bubble.customedProps.rows, read(bubble)]).toEqual([
      [{ text: 'A' }, { text: 'C' }],
      ['1', 'A', 'C'],
    ])
    expect(read(bubble.getIncrementTextEntity(1, 'X'))).toEqual(['1', 'X', 'C'])
    for (const [key, value] of Object.entries({ number: '7', 'customedProps.drawingRatio': 50, color: '3' }))
      bubble.setProperty(key, value)
    expect([bubble.getPropertyByKey('number'), bubble.getPropertyByKey('color')]).toEqual(['7', '3'])
    await commit((t) => t.updateEntity(bubble))
    expect(read(bubble)).toEqual(['7', 'A', 'C'])
    // The circle now reaches 5 × 50 = 250 above its centre, as the ratio was set to 50.
    expect(bubble.bbox().maxY).toBeCloseTo(250)
    bubble.format(drawing.createNormalEntity<DbBubble>('bubble', { customedProps: { radius: 9, number: '8' } }))
    // The radius is taken over because looks names it, while the number is writing and stays.
    expect(bubble.customedProps).toMatchObject({ radius: 9, number: '7' })
  })

  test('goes to another drawing with its text style', async () => {
    const style = drawing.createObject('textStyle', { name: 'Marks', fileName: 'tiny', widthFactor: 0.5 })
    await commit((t) => t.newEntityByDbModel(style))
    const mark = await newMark({ textStyleId: style.selId, remark: 'A' })
    expect(mark.getArchTexts().map(({ customedProps }) => customedProps.textStyleId)).toEqual([style.id, style.id])

    let written = ''
    const clipboardOf = { writeText: async (value: string) => void (written = value), readText: async () => written }
    vi.stubGlobal('navigator', { clipboard: clipboardOf })
    expect(getCopyDataFromEntities([mark], drawing).tables.map(({ name }) => name)).toContain('Marks')
    drawing.selectSet.addEntities([mark])
    editor.triggerCmd('copy')
    // triggerCmd isn't awaited and the clipboard answers through promises, so the test gives them
    // time before it pastes.
    await new Promise((resolve) => setTimeout(resolve, 10))
    const there = new FakeEditor([...features, clipboard], { id: `3:${'b'.repeat(32)}` })
    there.drawing.fontStore = tinyFonts()
    vi.spyOn(there.drawing.fontStore as DbFontStore, 'updateDrawingFont').mockResolvedValue(undefined)
    there.triggerCmd('pasteOriginal')
    await new Promise((resolve) => setTimeout(resolve, 10))
    await there.settled()
    // Only after the paste, which needs the stubbed clipboard as well.
    vi.unstubAllGlobals()
    const [pasted] = there.drawing.entities() as DbSlopeMark[]
    expect(textsOf(pasted)).toEqual(textsOf(mark))
    const own = there.drawing.textStyles.find(({ attrs }) => attrs.name === 'Marks')
    expect(own).toBeDefined()
    const [first] = pasted.getArchTexts()
    expect([pasted.attrs.textStyleId, first.customedProps.textStyleId]).toEqual([own?.selId, own?.selId])
    expect(JSON.stringify(pasted.toJSON())).not.toContain('0'.repeat(32))
  })
})

describe('on the server', () => {
  let server: TestServer
  const open: HeadlessClient[] = []
  beforeAll(async () => {
    server = await startTestServer()
  })
  afterAll(async () => {
    for (const client of open) client.close()
    await server.close()
  })
  const client = async (drawingId: string) => {
    const made = await openHeadless({ url: server.url, token: server.token, drawingId, features })
    made.drawing.fontStore = tinyFonts()
    // Clients stay open until the end of the group, where they are closed before the server.
    open.push(made)
    return made
  }

  test('an annotation is the same for colleagues, after undo, and when it is opened again', async () => {
    const { id } = await server.newDrawing()
    const [a, b] = [await client(id), await client(id)]
    // Includes the ids of the mark and of its texts, so clients must hold the same objects and not
    // merely the same letters.
    const shown = ({ drawing }: HeadlessClient) =>
      drawing.entities().map((mark) => [mark.id, (mark as DbSlopeMark).getArchTexts().map((t) => t.id), textsOf(mark)])
    const everywhere = async () => {
      await vi.waitFor(() => expect(shown(b)).toEqual(shown(a)))
      // A client opened just now has only what the server stored, whereas b has followed the
      // changes as they came.
      expect(shown(await client(id))).toEqual(shown(a))
      return shown(a)
    }
    const commit = async (fill: (t: BatchRequestTransaction) => void) => {
      const t = a.transaction()
      fill(t)
      await t.commit('mark', undefined, undefined, true)
    }
    let mark!: DbSlopeMark
    await commit((t) => {
      mark = t.newEntity<DbSlopeMark>('slopeMark', record)
    })
    const [[, first]] = await everywhere()
    expect(first).toHaveLength(1)

    // A second text is an object more.
    mark.setProperty('remark', 'A')
    mark.rotate(Math.PI / 2)
    await commit((t) => t.updateEntity(mark))
    const [[, both]] = await everywhere()
    // The first text keeps its id through the change; just the second one is new.
    expect(both).toEqual([(first as string[])[0], expect.any(String)])
    const theirs = b.drawing.entities()[0] as DbSlopeMark
    expect(lettersOf(theirs)).toEqual(['3F平面', 'A'])
    expect((theirs.getArchTexts()[1] as DbArchText).extract().id).toBeTruthy()

    await a.undo()
    await everywhere()
    await a.redo()
    await everywhere()
    await commit((t) => t.destroyEntity(mark))
    expect(await everywhere()).toEqual([])
    await a.undo()
    // Undoing the deletion must bring back both texts along with the mark.
    expect((await everywhere())[0][2]).toHaveLength(2)
  })
})
