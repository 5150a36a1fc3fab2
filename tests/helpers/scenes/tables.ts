/*
 * Builds three scenes whose deeds mostly change layers, styles and settings instead of geometry.
 * Small factories take a name or some values at once and return a deed, which looks up its object
 * only when it runs, in the drawing of the person given. So the deeds can be made before there is
 * a drawing and run in varying order: where a named layer, group or style is missing by then, the
 * deed does nothing. Functions that do the whole work themselves are called inside `person.run`,
 * while deeds that need a transaction get one from `person.change`.
 */
import { UserError } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import * as dimensions from '#database/styles/dimensionStyles.ts'
import * as texts from '#database/styles/textStyles.ts'
import { setUDO } from '#database/core/tables/udo.ts'
import type { DbTextStyle, TextStyleAttrs } from '#database/entities/text/textStyle.ts'
import { type ArchSettingProps, getArchSetting, setArchSetting } from '#plugins/arch/shared/archSettings.ts'
import { getNumberSetting } from '#plugins/arch/shared/numberSetting.ts'
import { getWireSettingFullData, setWireSettingDiff } from '#plugins/electrical/settings/wireSetting.ts'
import { getAirDuctSettingByKey, setAirDuctSettingDiff } from '#plugins/hvac/settings/ductSetting.ts'
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import { writePath } from '#database/core/objects/properties.ts'
import { changesOf, valuesOf } from '#ui/dimensionStyles/values.ts'
import * as layerPanel from '#ui/layers/layerChanges.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { type Deed, p, scene } from './scene.ts'

/**
 * Takes the first match, or undefined when there is none. The cast is unchecked, so the caller
 * must choose a T that suits the list.
 */
const named = <T extends DbObject>(list: readonly DbObject[], name: string): T | undefined =>
  list.find(({ attrs }) => attrs.name === name) as T | undefined

// ----- layers -----

const panelOf = ({ drawing, editor: { drawingView } }: Draughtsman) =>
  ({ drawing, drawingView }) as unknown as layerPanel.LayerEditor

/**
 * The layer is sought by name at each run: once 'Axes' is called 'Grid', the other deeds for
 * 'Axes' find nothing and leave the drawing alone.
 */
const onLayer =
  (name: string, work: (panel: layerPanel.LayerEditor, layer: DbLayer) => unknown): Deed =>
  async (person) => {
    const layer = named<DbLayer>(person.drawing.layers, name)
    // `void` drops the result of `work`, so a promise from it would not be awaited here.
    if (layer) await person.run(() => void work(panelOf(person), layer))
  }
const look = (name: string, change: Partial<LayerAttrs>): Deed =>
  onLayer(name, (panel, layer) => layerPanel.changeAttrs(panel, [layer], change))
/**
 * Groups are sought in `groupsOf`, not in `drawing.layers`. After 'rename group' has made it
 * 'Structure', the default name finds nothing.
 */
const group = (person: Draughtsman, name = 'Group_1') => named(layerPanel.groupsOf(person.drawing), name)

/** Three layers, two of them in a group, with a line on one of them. */
export const layers = scene(
  'layers',
  async (person) => {
    await person.change([], (transaction) => {
      // All three layers are created, but only the first two are kept in variables, because the
      // group and the line need their identifiers.
      const [axes, walls] = ['Axes', 'Walls', 'Notes'].map((name) => transaction.newLayer({ name, color: '7' }))
      transaction.newLayerGroup({ name: 'Group_1', ids: [axes?.selId, walls?.selId] })
      // The line makes 'Axes' a layer in use, whereas the two layers that deeds delete start
      // without entities.
      transaction.newEntity('line', { x1: 0, y1: 0, x2: 3000, y2: 0, layerId: axes?.selId })
    })
  },
  {
    'colour of axes': look('Axes', { color: '1' }),
    'weight of axes': look('Axes', { lineWeight: 50 }),
    'hide walls': look('Walls', { visible: false }),
    'rename axes': onLayer('Axes', (panel, layer) => layerPanel.rename(panel, layer, 'Grid')),
    'current walls': onLayer('Walls', layerPanel.setCurrentLayer),
    'delete notes': onLayer('Notes', (panel, layer) => layerPanel.deleteSelection(panel, [layer])),
    'delete walls': onLayer('Walls', (panel, layer) => layerPanel.deleteSelection(panel, [layer])),
    'notes to group': onLayer('Notes', (panel, layer) =>
      layerPanel.moveToGroup(panel, [layer], layerPanel.groupsOf(layer.drawing)[0]),
    ),
    'axes out of group': onLayer('Axes', (panel, layer) => layerPanel.moveToGroup(panel, [layer])),
    'rename group': async (person) => {
      const found = group(person)
      // The cast lets a group pass where a layer is expected, as `rename` is used for both.
      if (found) await person.run(() => void layerPanel.rename(panelOf(person), found as DbLayer, 'Structure'))
    },
    'new layer': (person) =>
      person.change([], (transaction) => void transaction.newLayer({ name: 'Furniture', color: '3' })),
    'other layer': (person) => person.change([], (transaction) => void transaction.newLayer({ name: 'Pipes' })),
  },
)

// ----- styles -----

/** The dialog tells it, and nothing was done. */
function refused(error: unknown): void {
  // Only a `UserError` counts as an ordinary outcome; anything else is thrown again, so that the
  // deed fails.
  if (!(error instanceof UserError)) throw error
}
type Work<S> = (drawing: DbDrawing, view: undefined, style: S) => unknown
/**
 * S is not checked against `table`: callers must pair 'dimensionStyles' with `DbDimensionStyle`
 * and 'textStyles' with `DbTextStyle`.
 */
const inStyle =
  <S extends DbObject>(table: 'dimensionStyles' | 'textStyles', name: string, work: Work<S>): Deed =>
  async (person) => {
    const style = named<S>(person.drawing[table], name)
    // `Promise.resolve` lets `work` return a plain value or a promise. Awaiting it inside the
    // callback keeps the run open until the change has ended or its rejection has gone through
    // `refused`.
    if (style)
      await person.run(async () => void (await Promise.resolve(work(person.drawing, undefined, style)).catch(refused)))
  }
/** As the dialog does it, which knows the whole style. */
const dimensionValue = (path: string, value: unknown): Deed =>
  inStyle<DbDimensionStyle>('dimensionStyles', 'Plan', (drawing, view, style) => {
    // The edit goes into a clone, so `changesOf` can still compare the untouched style with the
    // new values. For 'height of texts', 7 is written at 'allDim.text.height' in the clone.
    const values = structuredClone(valuesOf(style))
    writePath(values, path, value)
    // The result must be returned, or `inStyle` could neither wait for it nor catch a refusal.
    return dimensions.modifyDimensionStyle(drawing, view, style, changesOf(style, values))
  })
/**
 * Unlike a dimension value, the partial change is passed on as it is, for example just `{
 * widthFactor: 0.7 }`.
 */
const textValue = (change: Partial<TextStyleAttrs>): Deed =>
  inStyle<DbTextStyle>('textStyles', 'Notes', (drawing, view, style) =>
    texts.modifyTextStyle(drawing, view, style, change),
  )

/** Styles of dimensions and texts, of which some are used. */
export const styles = scene(
  'styles',
  async (person) => {
    const { drawing } = person
    await person.run(async () => {
      await texts.createDefaultTextStyle(drawing, undefined)
      await dimensions.createDefaultDimensionStyle(drawing)
    })
    await person.change([], (transaction) => {
      // `name` comes after the spread, so 'Notes' wins over a name among the copied attributes.
      const notes = transaction.newTextStyle(texts.getTextStyleAttrs(drawing, { ...texts._VCH_LABEL, name: 'Notes' }))
      // Neither style starts as the current one, which leaves both deeds for the current style
      // something to do. 'Plan' gets a dimension below; 'Spare' stays unused until 'use spare
      // style' runs.
      for (const name of ['Plan', 'Spare']) transaction.newDimensionStyle({ name, current: false, standard: false })
      transaction.newEntity('multiText', {
        ...{ position: p(0, 500), fontSize: 3.5, rotate: 0, width: 0, textStyleId: notes.selId },
        delta: JSON.stringify([{ insert: 'Hall' }]),
      })
    })
    // The loop above kept no reference to the new styles, so 'Plan' is looked up by name once that
    // change is complete.
    const plan = named(drawing.dimensionStyles, 'Plan')
    await person.change([], (transaction) => {
      transaction.newEntity('alignedDimension', {
        ...{ linePoint1: p(0, 0), linePoint2: p(3000, 0), dimLinePoint: p(3000, 300) },
        styleId: plan?.selId,
      })
    })
  },
  {
    'height of texts': dimensionValue('allDim.text.height', 7),
    'size of arrows': dimensionValue('allDim.arrow.size', 5),
    'colour of lines': dimensionValue('allDim.line.dimensionLine.color', '3'),
    'rename style': inStyle<DbDimensionStyle>('dimensionStyles', 'Plan', (drawing, view, style) =>
      dimensions.renameDimensionStyle(drawing, view, style, 'Floor'),
    ),
    'current style': inStyle<DbDimensionStyle>('dimensionStyles', 'Plan', dimensions.setCurrentDimensionStyle),
    'other current style': inStyle<DbDimensionStyle>('dimensionStyles', 'Spare', dimensions.setCurrentDimensionStyle),
    'delete spare style': inStyle<DbDimensionStyle>('dimensionStyles', 'Spare', dimensions.deleteDimensionStyle),
    'use spare style': async (person) => {
      const spare = named(person.drawing.dimensionStyles, 'Spare')
      const [dimension] = person.entities('alignedDimension')
      if (spare) await person.setProperty([dimension], 'styleId', spare.selId)
    },
    'width of letters': textValue({ widthFactor: 0.7 }),
    'slant of letters': textValue({ obliquingAngle: 10 }),
    'rename text style': inStyle<DbTextStyle>('textStyles', 'Notes', (drawing, view, style) =>
      texts.renameTextStyle(drawing, view, style, 'Remarks'),
    ),
  },
)

// ----- settings of disciplines -----

const prefix =
  (kind: 'door' | 'window', at: number, value: string): Deed =>
  (person) => {
    const setting = getNumberSetting(person.drawing)
    // Builds a new list in which only the entry at `at` is replaced by a copy. With 'door', 1 and
    // 'FT', the second door entry gets the value 'FT' and the others stay the same objects.
    const list = setting.properties[kind].map((one: object, i: number) => (i === at ? { ...one, value } : one))
    return person.change([setting as never], (transaction) => {
      // The spreads carry over what is not being changed: a new list for doors keeps that of
      // windows and the other attributes. `setUDO` comes afterwards, so it receives the setting
      // with the new list.
      setting.replaceAttrs({ ...setting.attrs, properties: { ...setting.properties, [kind]: list } })
      setUDO(setting, transaction)
    })
  }
const building =
  (change: Partial<ArchSettingProps>): Deed =>
  (person) => {
    const setting = getArchSetting(person.drawing)
    return person.change([setting as never], (transaction) => {
      // Merges into the draft, so settings that `change` does not name keep their values.
      setting.updateProperties((draft) => void Object.assign(draft, change))
      setArchSetting(setting, transaction)
    })
  }
const wires =
  (at: number, change: object): Deed =>
  (person) =>
    person.run(() => {
      const table = getWireSettingFullData(person.drawing)
      // Changes one entry of the first list in place, then hands over the whole table. The entry
      // must exist, or reading `attrs` throws.
      Object.assign(table[0][at].attrs, change)
      setWireSettingDiff(person.drawing, undefined, table)
    })
const ducts =
  (key: 'dimensionSetting' | 'unitDefaultParams', change: (setting: any) => void): Deed =>
  (person) =>
    person.run(() => {
      const value = getAirDuctSettingByKey(person.drawing, key)
      // `change` must alter the value in place, since its result is ignored. 'usual fittings', for
      // instance, sets `r` to 7 in the first entry only.
      change(value)
      setAirDuctSettingDiff(person.drawing, undefined, key, value)
    })

/** Nobody has changed any setting yet. */
export const settings = scene('settings', async () => undefined, {
  'prefix of doors': prefix('door', 0, 'T'),
  'prefix of fire doors': prefix('door', 1, 'FT'),
  'prefix of windows': prefix('window', 0, 'F'),
  'fill walls': building({ wallColumnFilling: true }),
  'axes of walls': building({ displayWallLine: true }),
  'layer of wires': wires(0, { lineWeight: 70 }),
  'layer of other wires': wires(1, { lineWeight: 30 }),
  'labels of ducts': ducts('dimensionSetting', (setting) => Object.assign(setting, { fontSize: 5 })),
  'usual fittings': ducts('unitDefaultParams', (setting) =>
    Object.assign(Object.values(setting)[0] as object, { r: 7 }),
  ),
})
