/*
 * Lists the rows of the settings dialog and ties the dotted path of each row to a stored value.
 * `valueOf` follows such a path down from the system settings, and `onSetting` takes the same path
 * apart to decide where a new value goes. Keys among `drawingKeys` belong to the drawing: they are
 * read from its system variables first, and written there as well as to the user's settings.
 * `followDrawing` watches the same variables after each commit and announces a difference that did
 * not come from the dialog.
 */
import { plainNumber } from '#common/page/typing.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { snapKinds } from '#commands/snap/kinds.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { CoordinateType, CustomRightClickType, SettingType } from '#editor/settings/defaults.ts'
import { drawingKeys } from '#editor/settings/systemSetting.ts'

/** What the dialog of the settings shows, and how a chosen value comes into force. */

export interface SettingRow {
  /** Where the value stands among the settings of the editor. */
  objectKey: string
  /** A yes or no, unless there are choices, or limits of a number. */
  kind?: 'number' | 'whole' | 'color'
  children?: readonly { value: string | boolean; intlId: string }[]
  min?: number
  max?: number
  unit?: string
}

/**
 * The text id is built from the value itself, so a value added to one of these records needs a
 * text `settings.<name>.<value>` as well.
 */
const choices = (name: string, values: Readonly<Record<string, string>>) =>
  Object.values(values).map((value) => ({ value, intlId: `settings.${name}.${value}` }))

/**
 * `onSetting` stores these by the last part of the path alone, so `key` must not contain a dot.
 */
const regular = (key: string, more: Omit<SettingRow, 'objectKey'> = {}): SettingRow => ({
  objectKey: `basicSystemSetting.regular.${key}`,
  ...more,
})
/**
 * Here the key may be nested, as in `grid.majorLine.every`; `onSetting` builds the nested record
 * from it again.
 */
const snap = (key: string, more: Omit<SettingRow, 'objectKey'> = {}): SettingRow => ({
  objectKey: `snapSetting.${key}`,
  ...more,
})

/**
 * The limits are for the field that shows the row; `onSetting` stores what it is given without
 * checking them.
 */
export const displayRows: readonly SettingRow[] = [
  regular('commandBar'),
  regular('cursorSize', { kind: 'whole', min: 1, max: 100, unit: '%' }),
  regular('selectorRectSize', { kind: 'whole', min: 1, max: 50, unit: 'px' }),
]

/** The same for everybody who opens the drawing. */
export const drawingRows: readonly SettingRow[] = [
  regular('lwdisplay'),
  regular('lineWeightScale', { kind: 'number', min: 0.01, max: 100 }),
  regular('ltscale', { kind: 'number', min: 1e-6, max: 1e6 }),
  regular('fillMode'),
]

/**
 * The first path belongs to neither group. It works because it is listed in `switches`; otherwise
 * `onSetting` would store it as `isActive` among the regular settings.
 */
export const inputRows: readonly SettingRow[] = [
  { objectKey: 'dynamicInputSetting.isActive' },
  regular('coordinateType', { children: choices('coordinateType', CoordinateType) }),
  regular('customRightClick', { children: choices('customRightClick', CustomRightClickType) }),
  regular('inverseMouseZoom'),
  regular('associativeDimensions'),
]

/**
 * Ortho and polar are changed through `switchActive`, the other two as plain snap settings. The
 * values of the measuring angle are the texts '1' and '2', not numbers.
 */
export const trackingRows: readonly SettingRow[] = [
  snap('osnapTrack.isActive'),
  snap('ortho.isActive'),
  snap('polar.isActive'),
  snap('polar.measuringAngle', {
    children: ['1', '2'].map((value) => ({ value, intlId: `settings.measuringAngle.${value}` })),
  }),
]

export const gridRows: readonly SettingRow[] = [
  snap('grid.isShow'),
  snap('grid.isActive'),
  snap('grid.majorLine.every', { kind: 'whole', min: 1, max: 100 }),
  snap('grid.majorLine.color', { kind: 'color' }),
  snap('grid.minorLine.color', { kind: 'color' }),
]

type Editor = Pick<VelmoraEditor2d, 'systemSetting' | 'drawing' | 'drawingMode' | 'drawingView'>

/**
 * Narrows the key, so that it can index the system variables of the drawing.
 */
const isOfDrawing = (key: string): key is (typeof drawingKeys)[number] => drawingKeys.some((one) => one === key)

export function valueOf({ systemSetting, drawing }: Pick<Editor, 'systemSetting' | 'drawing'>, path: string): unknown {
  const keys = path.split('.')
  const last = keys[keys.length - 1]
  // For `basicSystemSetting.regular.ltscale` the last part is `ltscale`; if that is one of the
  // drawing's keys, its own value wins.
  const own = isOfDrawing(last) ? drawing.systemVariable[last] : undefined
  // Only null or undefined falls back to the settings, so a false or 0 in the drawing counts. A
  // missing step on the path gives undefined instead of an error.
  return own ?? keys.reduce<any>((value, key) => value?.[key], systemSetting)
}

/** Switches that have a say in each other. */
const switches: Readonly<Record<string, SettingType>> = {
  'dynamicInputSetting.isActive': SettingType.dynamicInput,
  'snapSetting.ortho.isActive': SettingType.ortho,
  'snapSetting.polar.isActive': SettingType.polar,
}

export function onSetting(editor: Editor, path: string, value: unknown): void {
  const { systemSetting } = editor
  const [group, ...keys] = path.split('.')
  const last = keys[keys.length - 1]
  // Has to come before the test of the group: `snapSetting.ortho.isActive` would match that too,
  // and the switch would be stored without `switchActive`.
  if (Object.hasOwn(switches, path)) systemSetting.switchActive(switches[path], value as boolean)
  else if (group === 'snapSetting')
    systemSetting.updateSnapSetting(keys.reduceRight<any>((inner, key) => ({ [key]: inner }), value))
  else {
    // A drawing opened for reading is left alone; the value still goes to the user's settings
    // below.
    if (isOfDrawing(last) && editor.drawingMode !== DrawingMode.read) writeToDrawing(editor, last, value)
    void systemSetting.updateBasicSystemSetting({ regular: { [last]: value } })
  }
}

function writeToDrawing({ drawing, drawingView }: Editor, key: string, value: unknown): void {
  void commitChanges({ drawing, view: drawingView }, 'updateSystemVariable', [drawing], (transaction) => {
    // The record is replaced by a copy with one key changed, so the other variables keep their
    // values.
    drawing.updateAttrs((draft) => {
      draft.systemVariable = { ...draft.systemVariable, [key]: value }
    })
    transaction.updateEntity(drawing)
  })
  // Also reaches the first listener in `followDrawing`, which then takes the new state as known.
  drawing.events.onSystemSettingChange.dispatch()
  drawing.rerender()
}

/** One switch for each discipline in the left bar; without a choice it is shown. */
export const getPulgin = (
  groups: readonly { key?: string; intlId?: string }[],
): (SettingRow & { intlId: string })[] => {
  // Groups with the same key give one switch, in the place of the first and with the text of the
  // last.
  const shown = new Map(groups.map((group) => [group.key, group]))
  return [...shown.values()].flatMap(({ key, intlId }) =>
    key && key !== 'general' ? { ...regular(key), intlId: intlId ?? `menu.left.${key}` } : [],
  )
}

/** What a typed angle does to the user's own ones. */
export function addPolarAngle(
  { deltaAngle, customDeltaAngles }: { deltaAngle: { list: number[] }; customDeltaAngles: number[] },
  text: string,
): { angles?: number[]; exists: boolean } {
  // An empty text becomes 0 and is turned down by the next line.
  const angle = text.trim() ? Number(plainNumber(text)) : 0
  // Zero, NaN and infinite numbers add nothing, and are not reported as existing either.
  if (!angle || !Number.isFinite(angle)) return { exists: false }
  if ([...customDeltaAngles, ...deltaAngle.list].includes(angle)) return { exists: true }
  // A new list is returned and the given one stays as it was: 45 typed with [30] gives [30, 45].
  return { angles: [...customDeltaAngles, angle], exists: false }
}

/**
 * Keeps a kind that was chosen, unless it is the toggled one, and adds the toggled one if it was
 * missing. The result has the order of `snapKinds`, and options unknown there drop out.
 */
export const toggleSnapKind = (options: readonly string[], kind: string): string[] =>
  snapKinds.filter((one) => options.includes(one) !== (one === kind))

/** The drawing looks different after an undo too, and when a colleague has changed how it is shown. */
export function followDrawing({ drawing, systemSetting }: Pick<Editor, 'drawing' | 'systemSetting'>): () => void {
  // One text for all the variables makes them comparable by content.
  const look = () => JSON.stringify(drawingKeys.map((key) => drawing.systemVariable[key]))
  let known = look()
  const ends = [
    drawing.events.onSystemSettingChange.addEventListener(() => void (known = look())),
    drawing.events.onCompleteCommit.addEventListener(() => {
      if (look() === known) return
      // The first listener hears this as well and renews `known`; without that, each later commit
      // would count as a change again.
      drawing.events.onSystemSettingChange.dispatch()
      drawing.rerender()
      void systemSetting.updateBasicSystemSetting({})
    }),
  ]
  return () => {
    for (const end of ends) end()
  }
}
