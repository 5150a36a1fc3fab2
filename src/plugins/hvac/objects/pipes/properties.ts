/*
 * Turns the stored parameters of a pipe into rows for a property list and fields for a panel, and
 * turns edits back into parameters. propertiesOf picks the rows, getPipeProperty reads one key and
 * setPipeProperty writes one; both key functions answer undefined for a key they don't know. Edits
 * from the panel go through withPanelValues instead. Slope and end height hang together, so both
 * ways of setting a slope end in withSlope, which works out the end height anew. The parameters
 * passed in are not altered: a change comes back as a new object.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { distance } from '#geometry/base/vec.ts'
import { heightAfter, slopeBetween } from '#plugins/shared/pipes/heights.ts'
import { directions } from '#plugins/shared/standpipe/standpipe.ts'
import { diameterOptions, hvacKeyToIntlId, PiplelineSmallCategories, refrigerationDiameters } from '../../names.ts'
import { pipeMaterialOptions } from '../../settings/translated.ts'
import type { CondensatePipeProps } from './props.ts'

/**
 * The value itself ends the message key: 'SystemDiagram' is labelled by
 * wsd.waterPipe.SystemDiagram, so a new value needs a message of that name.
 */
const named = (values: readonly string[]) => values.map((value) => ({ value, labelIntlId: `wsd.waterPipe.${value}` }))

/**
 * The value stays a number and the label is its text: 6.35 gives { value: 6.35, label: '6.35' }.
 */
const sizes = refrigerationDiameters.map((value) => ({ value, label: String(value) }))
/** In place of one diameter. */
const refrigerantItems: PropertyGroup['items'] = [
  { name: 'liquid', intlId: 'hvac.pipe.liquid', kind: 'select', options: sizes },
  { name: 'gas', intlId: 'hvac.pipe.gas', kind: 'select', options: sizes },
]

/**
 * Standpipes take the same list, so both kinds of object name a system alike.
 */
export const systemLabels = Object.values(PiplelineSmallCategories).map((value) => ({
  value,
  labelIntlId: hvacKeyToIntlId(value),
}))

/**
 * The names are the keys that getPipeProperty and setPipeProperty answer to. Some differ from the
 * stored field: startElevation is stored as elevation, displayLineWeight as lineWeight.
 */
const pipeProperties: PropertyGroup = {
  groupIntlId: 'noun.property.data',
  items: [
    {
      ...{ name: 'modelType', intlId: 'wsd.waterPipe.modelType', kind: 'select' },
      options: named(['ModelDiagram', 'SystemDiagram']),
    },
    {
      ...{ name: 'type', intlId: 'wsd.waterPipe.systemType', kind: 'select', disabled: true },
      options: systemLabels,
    },
    { name: 'startElevation', intlId: 'wsd.startPoint.elevation', kind: 'int-number' },
    { name: 'endElevation', intlId: 'wsd.endPoint.elevation', kind: 'int-number' },
    { name: 'insideDiameter', intlId: 'wsd.pipe.diameter', kind: 'int-number' },
    { name: 'flowDirection', intlId: 'wsd.waterPipe.flowDirection', kind: 'select', options: named(directions) },
    { name: 'slope', intlId: 'wsd.pipeslope.slope', kind: 'number' },
    { name: 'displayLineWeight', intlId: 'wsd.lineWeight', kind: 'number' },
    { name: 'shelter', intlId: 'wsd.waterPipe.occlusionPriority', kind: 'int-number' },
    { name: 'pipeLength', intlId: 'wsd.waterPipe.pipeLength', kind: 'linear-unit', disabled: true },
  ],
}

/**
 * flatMap puts the liquid and gas rows exactly where the single diameter stood. Other pipes get
 * the shared group itself and not a copy, so a caller must not change it.
 */
export const propertiesOf = (props: CondensatePipeProps): PropertyGroup =>
  isRefrigerant(props)
    ? {
        ...pipeProperties,
        items: pipeProperties.items.flatMap((item) => (item.name === 'insideDiameter' ? refrigerantItems : item)),
      }
    : pipeProperties

/**
 * The order of the shared list matters: its first entry is taken for an unknown direction, its
 * second for the one shown when none is stored.
 */
const [UNKNOWN, FORWARDS] = directions
/**
 * Stored under the same name and without a change of unit. Slope is in the list so that it passes
 * as a number, but both functions handle it before the general case.
 */
const numbers = ['insideDiameter', 'slope', 'shelter', 'liquid', 'gas'] as const
const isNumber = (key: string): key is (typeof numbers)[number] => (numbers as readonly string[]).includes(key)
/**
 * The two keys whose values are converted between metres and millimetres.
 */
const isHeight = (key: string): key is 'startElevation' | 'endElevation' =>
  key === 'startElevation' || key === 'endElevation'
/**
 * The default applies to undefined alone, so an end height of 0 counts as a height of its own.
 */
const endHeight = ({ elevation, endElevation = elevation }: CondensatePipeProps): number => endElevation
/**
 * Needs both points to be there; the default pipe starts with none.
 */
const lengthOf = ({ points }: CondensatePipeProps): number => distance(points[0], points[1])
/**
 * An exact comparison: the smallest difference makes a pipe sloping, and one without an end height
 * is level.
 */
const isLevel = (props: CondensatePipeProps): boolean => endHeight(props) === props.elevation

/** Heights are stored in metres and shown in millimetres. Nothing for keys that aren't the pipe's own. */
export function getPipeProperty(props: CondensatePipeProps, key: string): unknown {
  // Rounds to thousandths of a millimetre, which hides floating-point noise: 2.8500001 m becomes
  // 2850000 after rounding and is shown as 2850.
  if (isHeight(key)) return Math.round((key === 'endElevation' ? endHeight(props) : props.elevation) * 1e6) / 1e3
  // Worked out from the two heights and the length, with the stored slope handed along, because an
  // edit of a height leaves the stored slope as it was.
  if (key === 'slope')
    return slopeBetween([props.elevation, endHeight(props)], { length: lengthOf(props), slope: props.slope })
  if (isNumber(key)) return props[key]
  if (key === 'type') return props.type ?? PiplelineSmallCategories.CONDENSATE_WATER
  if (key === 'modelType') return props.modelType ?? 'ModelDiagram'
  if (key === 'flowDirection') return props.flowDirection ?? FORWARDS
  // A width of 0 shows as no value, just like a missing one.
  if (key === 'displayLineWeight') return props.lineWeight || undefined
  return key === 'pipeLength' ? lengthOf(props) : undefined
}

/** The parameters after the change; nothing for keys that aren't the pipe's own. */
export function setPipeProperty(
  props: CondensatePipeProps,
  key: string,
  value: unknown,
): CondensatePipeProps | undefined {
  if (key === 'modelType') return { ...props, modelType: String(value) }
  if (key === 'flowDirection') return withFlowDirection(props, String(value))
  // Known but not to be edited: the unchanged object tells the caller that the key was the pipe's
  // own, where undefined would say it wasn't.
  if (key === 'type' || key === 'pipeLength') return props
  if (!isHeight(key) && !isNumber(key) && key !== 'displayLineWeight') return undefined
  const number = Number(value)
  // Number('') is 0, so without the second check a cleared field would set the value to 0. Text
  // such as 'abc' gives NaN and changes nothing either.
  if (!Number.isFinite(number) || value === '') return props
  if (key === 'displayLineWeight') return { ...props, lineWeight: Math.max(0, number) }
  // The end height is written down too, as a missing one would follow the start. A level pipe at 3
  // m whose start is set to 2500 gets 2.5 and 3.
  if (key === 'startElevation') return { ...props, elevation: number / 1000, endElevation: endHeight(props) }
  if (key === 'slope') return withSlope(props, number)
  // An end height of 2600 is stored as 2.6; a diameter of 25 stays 25.
  return { ...props, [key]: isHeight(key) ? number / 1000 : number }
}

/** A pipe runs the way of its flow: the opposite one turns it round. Each end keeps its height. */
function withFlowDirection(props: CondensatePipeProps, flowDirection: string): CondensatePipeProps {
  // A pipe that stores no direction counts as unknown here, so its first direction is merely
  // noted.
  const { flowDirection: before = UNKNOWN, elevation, endElevation } = props
  // With an unknown direction on either side there is no opposite, so the points stay in their
  // order.
  if ([before, flowDirection].includes(UNKNOWN) || before === flowDirection) return { ...props, flowDirection }
  // The points are about to be reversed, so the heights must change places with them: 3 and 2.8
  // become 2.8 and 3. Without an end height both ends are level and there is nothing to swap.
  const heights = endElevation === undefined ? {} : { elevation: endElevation, endElevation: elevation }
  return { ...props, ...heights, flowDirection, points: props.points.toReversed() }
}

/** Of the object, and not of its parameters. */
export interface PipeLook {
  layerId: string
  color: string
  lineType: string
}

/** It falls from its start to its end. */
function withSlope(props: CondensatePipeProps, slope: number): CondensatePipeProps {
  // Reads elevation and points from the props given, so new values for those must be merged in
  // before the call, as withPanelValues does.
  return { ...props, slope, endElevation: heightAfter(props.elevation, { length: lengthOf(props), slope }) }
}

/** What the panel has changed: one height is that of a level pipe as a whole. */
export const withPanelValues = (
  props: CondensatePipeProps,
  changes: Partial<CondensatePipeProps>,
): CondensatePipeProps => ({
  ...(changes.slope === undefined ? { ...props, ...changes } : withSlope({ ...props, ...changes }, changes.slope)),
  ...(changes.elevation !== undefined && isLevel(props) && { endElevation: changes.elevation }),
})

/**
 * Spaces around the stored type don't matter, and a pipe without a type is not a refrigerant one.
 * It must stay above ofRefrigerant, which reads it while the module loads.
 */
const isRefrigerant = ({ type = '' }: Partial<CondensatePipeProps>) =>
  type.trim() === PiplelineSmallCategories.REFRIGERATION_PIPE
const ofWater = { when: (props: Partial<CondensatePipeProps>) => !isRefrigerant(props) }
const ofRefrigerant = { when: isRefrigerant, options: refrigerationDiameters.map((value) => ({ value })) }
/**
 * In metres, unlike the rows of the property list, which use millimetres.
 */
export const height = { min: -10_000, max: 10_000, step: 0.1, unit: 'm' }

/** What the panel of a placed pipe asks for. */
export const pipePanelFields: readonly ParamField<CondensatePipeProps & PipeLook>[] = [
  { field: 'prefix', message: 'wsd.waterPipe.prefix', kind: 'text', default: 'D', ...ofWater },
  {
    ...{ field: 'insideDiameter', message: 'wsd.pipe.diameter', kind: 'select', default: 25, ...ofWater },
    options: diameterOptions.map((value) => ({ value })),
  },
  { field: 'liquid', message: 'hvac.pipe.liquid', kind: 'select', default: 6.35, ...ofRefrigerant },
  { field: 'gas', message: 'hvac.pipe.gas', kind: 'select', default: 12.7, ...ofRefrigerant },
  {
    ...{ field: 'material', message: 'standpipe.material', kind: 'select', default: '' },
    options: pipeMaterialOptions,
  },
  { field: 'elevation', message: 'wsd.waterPipe.height', kind: 'number', default: 0, ...height, when: isLevel },
  {
    ...{ field: 'elevation', message: 'wsd.startPoint.elevation', kind: 'number', default: 0, ...height },
    // The opposite of the condition on the field before, which shares the name elevation, so one
    // of the two applies at a time.
    when: (props) => !isLevel(props),
  },
  {
    ...{ field: 'endElevation', message: 'wsd.endPoint.elevation', kind: 'number', default: 0, ...height },
    // A level pipe has no field for its end; withPanelValues carries its one height over to both.
    when: (props) => !isLevel(props),
  },
  { field: 'slope', message: 'wsd.pipeslope.slope', kind: 'number', default: 0, min: -10, max: 10, step: 0.001 },
  { field: 'shelter', message: 'wsd.waterPipe.occlusionPriority', kind: 'int-number', default: 0 },
  {
    ...{ field: 'lineWeight', message: 'wsd.lineWeight', kind: 'number', default: 0.5 },
    ...{ min: 0, max: 100, step: 0.1, unit: 'mm' },
  },
  { field: 'layerId', message: 'word.layer', kind: 'layer', default: '' },
  { field: 'color', message: 'word.color', kind: 'color', default: 'ByLayer' },
  { field: 'lineType', message: 'noun.lineType', kind: 'line-type', default: 'ByLayer' },
]
