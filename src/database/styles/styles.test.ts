import { beforeEach, expect, test, vi } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { UserError } from '#common/program/notify.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import type { DbTextStyle } from '#database/entities/text/textStyle.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { queueArchDimensionStyle } from './archDimensions.ts'
import * as dimensions from './dimensionStyles.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import datum from '#database/entities/datum/feature.ts'
import type { DbDatumIdentifier } from '#database/entities/datum/datumIdentifier.ts'
import mleader from '#database/entities/mleader/feature.ts'
import * as datums from './datumStyles.ts'
import type { DbMechSurfaceRoughness } from '#database/entities/roughness/roughness.ts'
import roughness from '#database/entities/roughness/feature.ts'
import * as leaders from './mleaderStyles.ts'
import * as roughs from './roughnessStyles.ts'
import { sortStyleList } from './sortStyleList.ts'
import * as texts from './textStyles.ts'

const { DatumIdentifier, SurfaceRoughness } = ObjectNameEnum

let editor: FakeEditor
let standard: DbDimensionStyle
let announced: number

beforeEach(async () => {
  editor = new FakeEditor([...dimensionFeatures, mleader, datum, roughness])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  vi.spyOn(drawing.fontStore, 'addFontFamily').mockResolvedValue(true)
  standard = await dimensions.createDefaultDimensionStyle(drawing)
  await texts.createDefaultTextStyle(drawing)
  await editor.settled()
  editor.batches.length = 0
  announced = 0
  for (const event of [drawing.events.onDimStyleUpdate, drawing.events.onTextStyleUpdate])
    event.addEventListener(() => announced++)
})

const current = (styles: readonly DbObject[]) =>
  styles.flatMap(({ attrs }) => (attrs.current && !attrs.isDestroyed ? attrs.name : []))

test('a new current dimension style takes the place of the old one in one step', async () => {
  const { drawing } = editor
  standard.replaceAttrs({ ...standard.attrs, alternate: { text: { height: 9 } } })
  standard.setAttrsToOrigin()
  const own = { name: 'Plan', allDim: { text: { height: 5 } } }
  // There and announced, though the server hasn't answered.
  const plan = await dimensions.newlyBuildDimensionStyle(drawing, null, standard, own)
  expect([current(drawing.dimensionStyles), standard.attrs.alternate, announced > 0]).toEqual([['Plan'], null, true])
  expect(dimensions.findCurrentDimensionStyle(drawing)).toBe(plan)
  await expect(dimensions.newlyBuildDimensionStyle(drawing, null, plan, { name: 'plan ' })).rejects.toThrow(UserError)
  expect(current(drawing.dimensionStyles)).toEqual(['Plan'])
  await editor.settled()
  expect(editor.batches).toEqual(['dimensionStyle'])
  await editor.undo()
  expect(drawing.dimensionStyles.map(({ attrs }) => attrs.name)).toEqual(['STANDARD'])
  expect([current(drawing.dimensionStyles), standard.attrs.alternate]).toEqual([['STANDARD'], { text: { height: 9 } }])
})

test('without one that makes way the current style stays; switching and renaming', async () => {
  const { drawing } = editor
  const record = { name: 'Detail', allDim: {} }
  const detail = await dimensions.newlyBuildDimensionStyle(drawing, null, undefined, record)
  expect([current(drawing.dimensionStyles), record]).toEqual([['STANDARD'], { name: 'Detail', allDim: {} }])
  await dimensions.mergeDimensionStyle(drawing, null, standard, detail)
  expect(current(drawing.dimensionStyles)).toEqual(['Detail'])
  await dimensions.renameDimensionStyle(drawing, null, detail, 'Details')
  await expect(dimensions.renameDimensionStyle(drawing, null, detail, 'standard')).rejects.toThrow(UserError)
  await dimensions.modifyDimensionStyle(drawing, null, detail, { allDim: { text: { height: 7 } }, current: false })
  expect(detail.attrs).toMatchObject({ name: 'Details', current: true, allDim: { text: { height: 7 } } })
  expect(await dimensions.findDimensionStyle(drawing, null, { name: 'Details' })).toBe(detail)
})

test('a style that something uses and the last one stay', async () => {
  const { drawing } = editor
  const refusal = (message: string) => expect.objectContaining({ messageId: message })
  await expect(dimensions.deleteDimensionStyle(drawing, null, standard)).rejects.toEqual(refusal('tips.style.last'))
  const labels = await texts.createTextStyle(drawing, null, { ...texts._VCH_LABEL, current: true })
  await editor.settled()
  const plan = await dimensions.newlyBuildDimensionStyle(drawing, null, standard, {
    name: 'Plan',
    allDim: { text: { textStyleId: labels.selId } },
  })
  await editor.settled()
  const points = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 9, y: 0 }, dimLinePoint: { x: 9, y: 9 } }
  const user = editor.store(ObjectNameEnum.AlignedDimension, 1, { ...points, styleId: plan.id })
  await expect(dimensions.deleteDimensionStyle(drawing, null, plan)).rejects.toEqual(refusal('tips.style.inUse'))
  await expect(texts.deleteTextStyle(drawing, null, labels)).rejects.toEqual(refusal('tips.style.inUse'))
  user.onDestroy()
  await dimensions.deleteDimensionStyle(drawing, null, plan)
  await texts.deleteTextStyle(drawing, null, labels)
  expect([current(drawing.dimensionStyles), current(drawing.textStyles)]).toEqual([['STANDARD'], ['STANDARD']])
})

test('one text style is current, also when it was so before; found ones are made once', async () => {
  const { drawing } = editor
  const [id, again] = await Promise.all([1, 2].map(() => texts.findTextStyle(drawing, null, texts._VCH_DIM)))
  expect(again).toBe(id)
  const style = drawing.getTextStyleById(id) as DbTextStyle
  for (const _time of [1, 2]) await texts.setCurrentTextStyle(drawing, null, style)
  expect(current(drawing.textStyles)).toEqual(['_VCH_DIM'])
  await texts.renameTextStyle(drawing, null, style, 'Mine')
  await texts.modifyTextStyle(drawing, null, style, { widthFactor: 0.7 })
  expect(style.attrs).toMatchObject({ name: 'Mine', widthFactor: 0.7, current: true })
  expect(texts._VCH_DIM).toEqual({
    name: '_VCH_DIM',
    fileName: 'complex.shx',
    bigFontFileName: 'gbcbig.shx',
    textSize: 0,
    widthFactor: 1,
  })
  await editor.settled()
  expect(editor.batches).toEqual(['textStyle', 'textStyle', 'textStyle', 'textStyle'])
})

test('what many objects of one step are drawn in comes once', async () => {
  const { drawing } = editor
  const transaction = new BatchRequestTransaction(drawing, null)
  const made = [1, 2, 3].map(() => queueArchDimensionStyle(transaction))
  expect(new Set(made).size).toBe(1)
  await transaction.commit('dimensions')
  const names = [drawing.dimensionStyles, drawing.textStyles].map((styles) => styles.map(({ attrs }) => attrs.name))
  expect(names).toEqual([
    ['STANDARD', '_VCH_ARCH'],
    ['STANDARD', '_VCH_DIM_C'],
  ])
})

test('multileader styles: one is current, and texts move only where the landing of their style changes', async () => {
  const { drawing } = editor
  const first = await leaders.createDefaultMLeaderStyle(drawing)
  const leaderInfo = (landingGap: number) =>
    ({ ...first.attrs.leaderInfo, leaderStructure: { landingGap, scale: 1, enableDogleg: true } }) as const
  const wide = { name: 'Wide', leaderInfo: leaderInfo(20) }
  await leaders.newBuildMLeaderStyle(drawing, null, first, wide)
  await editor.settled()
  await editor.undo()
  expect(current(drawing.mLeaderStyles)).toEqual(['STANDARD'])
  const second = await leaders.newBuildMLeaderStyle(drawing, null, first, wide)
  await expect(leaders.newBuildMLeaderStyle(drawing, null, second, wide)).rejects.toThrow(UserError)
  expect(current(drawing.mLeaderStyles)).toEqual(['Wide'])
  await editor.settled()

  const attrs = { conectBasePoint: { x: 100, y: 0 }, leaders: [[[{ x: 0, y: -50 }]]], textContent: '[{"insert":"AA"}]' }
  const own = { leaderInfo: { leaderStructure: { landingGap: 9 } } }
  const [using, other, free] = [
    { styleId: second.selId },
    { styleId: first.selId },
    { styleId: second.selId, ...own },
  ].map((more, i) => editor.store(ObjectNameEnum.MLeader, i + 1, { ...attrs, ...more }))
  const places = () => [using, other, free].map((one) => one.attrs.conectBasePoint.x)
  await leaders.modifyMLeaderStyle(drawing, null, second, { leaderInfo: leaderInfo(30) })
  expect([places(), second.attrs.name, second.attrs.current]).toEqual([[110, 100, 100], 'Wide', true])
  await expect(leaders.deleteMLeaderStyle(drawing, null, second)).rejects.toThrow(UserError)
  await editor.settled()
  await editor.undo()
  expect(places()).toEqual([100, 100, 100])
})

test('datum styles: one is current, and letters are drawn anew with theirs', async () => {
  const { drawing } = editor
  const letter = editor.store(ObjectNameEnum.DatumIdentifier, 1, {
    position: { x: 0, y: 0 },
    customedProps: { symbolPoint: { x: 0, y: 20 }, textContent: 'A' },
  }) as DbDatumIdentifier
  const rounds = () => letter.entities().filter(({ typeName }) => typeName === ObjectNameEnum.Circle).length
  expect([letter.usedStyle.properties.name, rounds()]).toEqual(['standard', 0])
  const standard = await datums.createStandardDatumIdentifierStyleAndUpdateEnts(drawing, null)
  expect(letter.customedProps.styleId).toBe(standard.selId)
  const round = await datums.createDatumIdentifierStyle(drawing, null, { name: 'Round', current: true })
  const marks = () => datums.getDatumIdentifierStyles(drawing).map(({ properties }) => properties.current)
  expect(marks()).toEqual([false, true])
  await datums.setCurrentDatumIdentifierStyle(drawing, null, standard)
  expect(marks()).toEqual([true, false])
  await editor.settled()
  editor.batches.length = 0
  const props = { ...standard.properties, symbolType: 'circle' as const }
  await datums.modifyDatumIdentifierStyle(drawing, null, standard, props)
  props.name = 'changed later'
  expect([rounds(), standard.properties.name]).toEqual([1, 'standard'])
  await expect(datums.deleteDatumIdentifierStyle(drawing, null, standard)).rejects.toThrow(UserError)
  await datums.deleteDatumIdentifierStyle(drawing, null, round)
  await editor.settled()
  expect([editor.batches, marks()]).toEqual([['datumStyle', 'datumStyle'], [true]])
  await editor.undo()
  await editor.undo()
  expect([rounds(), marks()]).toEqual([0, [true, false]])
})

test('styles of symbols in blocks: in use, and drawn anew', async () => {
  const { drawing } = editor
  const idOf = (code: number, index: number) => `${code}:${'0'.repeat(32)}:${index}`
  const round = await datums.createDatumIdentifierStyle(drawing, null, { name: 'Round' })
  await datums.createDatumIdentifierStyle(drawing, null, { name: 'Other', current: true, isStandard: true })
  const rough = await roughs.createDefaultMechSurfaceRoughnessStyle(drawing)
  await editor.settled()
  const symbols = [
    {
      typeName: DatumIdentifier,
      customedProps: { symbolPoint: { x: 0, y: 20 }, textContent: 'A', styleId: round.selId },
    },
    { typeName: SurfaceRoughness, customedProps: { styleId: rough.selId } },
  ]
  const nestedEntities = symbols.map((one, i) => ({
    ...one,
    id: idOf(TypeEnum[one.typeName] as number, 701 + i),
    position: { x: 0, y: 0 },
  }))
  const block = drawing.createExtract({ id: idOf(33, 700), name: 'part', nestedEntities }) as DbExtract
  drawing.extracts.push(block)
  const [letter, sign] = block.entities()
  const insertion = editor.store(ObjectNameEnum.BlockReference, 703, {
    extractId: block.selId,
    position: { x: 100, y: 100 },
  })
  const redrawn = new Set<DbObject>()
  drawing.events.onUpdateEntity.addEventListener((list) => {
    for (const one of [list].flat()) redrawn.add(one)
  })
  await expect(datums.deleteDatumIdentifierStyle(drawing, null, round)).rejects.toThrow(UserError)
  const rounds = () =>
    (letter as DbDatumIdentifier).entities().filter(({ typeName }) => typeName === ObjectNameEnum.Circle).length
  expect(rounds()).toBe(0)
  await datums.modifyDatumIdentifierStyle(drawing, null, round, { ...round.properties, symbolType: 'circle' })
  expect([rounds(), redrawn.has(insertion)]).toEqual([1, true])
  redrawn.clear()
  const before = (sign as DbMechSurfaceRoughness).entities()
  await roughs.updateMechSurfaceRoughnessStyle(drawing, null, rough, {
    properties: structuredClone(rough.attrs.properties ?? {}),
  })
  expect([(sign as DbMechSurfaceRoughness).entities() === before, redrawn.has(insertion)]).toEqual([false, true])
})

test('a style of a referenced drawing is none of the drawing', async () => {
  const { drawing } = editor
  const other = `3:${'b'.repeat(32)}`
  drawing.externalReferenceManager = { externalReferenceDrawing: new Map([[other, drawing]]) } as never
  const foreign = drawing.createObject('textStyle', { id: `4:${'b'.repeat(32)}:9`, parent_id: other, name: '_VCH_DIM' })
  drawing.textStyles.push(foreign)
  const id = await texts.findTextStyle(drawing, null, texts._VCH_DIM)
  expect([id === foreign.selId, await texts.findTextStyle(drawing, null, texts._VCH_DIM)]).toEqual([false, id])
})

test('the order in which styles are shown', () => {
  const names = [' x', '中', 'b', '19', 'A', '2', '_z', '12', '10', '_a']
  const sorted = sortStyleList(names.map((name) => ({ attrs: { name } }))).map(({ attrs }) => attrs.name)
  expect(sorted).toEqual(['_z', '_a', '19', '12', '10', '2', 'A', 'b', '中', ' x'])
})
