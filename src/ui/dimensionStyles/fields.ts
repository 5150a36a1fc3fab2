/*
 * Turns a completed dimension style into rows of fields for a form. sectionsOf splits a group into
 * its parts by the shape of the defaults, and sectionOf reads each value by its path, picks a
 * control and marks the field as disabled where another value makes it idle. Since the defaults
 * set names and order, a new value there appears by itself; it needs a row in the controls only
 * where the usual control doesn't fit.
 */
import { readPath } from '#database/core/objects/properties.ts'
import { arrowNames } from '#database/entities/dimension/arrowModels.ts'
import {
  AngularUnitFormat,
  type StyleGroups,
  styleDefaults,
  ToleranceMethod,
  UnitFormat,
} from '#database/entities/dimension/style.ts'
import type { StyleControl, StyleField } from '../styles/StyleFields.tsx'

/** Which control each value of a dimension style has. The values themselves and their order are those of the defaults. */

const PREFIX = 'noun.dimensionStyleManager'

/**
 * Each choice gets the id of its text from the family and the value: "dimensionStyle.arcSign" with
 * 0 gives "dimensionStyle.arcSign.0". A new choice therefore needs a message too.
 */
const oneOf = (family: string, values: readonly (string | number)[]): StyleControl =>
  values.map((value) => ({ value, message: `${family}.${value}` }))

/**
 * Zero is allowed for sizes.
 */
const size: StyleControl = { min: 0 }
/**
 * Just above zero, because a height or scale of 0 is not meant to be entered.
 */
const factor: StyleControl = { min: 1e-6 }
/**
 * Decimal places: whole numbers from 0 to 8.
 */
const places: StyleControl = { min: 0, max: 8, isWhole: true }
const arrow = oneOf(`${PREFIX}.arrow`, arrowNames)
const align = oneOf(`${PREFIX}.align`, ['align', 'level', 'iso'])

/** By the name of the field, or by its path where that isn't enough. Switches, texts and free numbers need no row. */
const controls: Readonly<Record<string, StyleControl>> = {
  color: 'color',
  style: 'lineType',
  lineStyle1: 'lineType',
  lineStyle2: 'lineType',
  weight: 'lineWeight',
  dimdle: size,
  dimdli: size,
  originOffset: size,
  beyondLength: size,
  fixLength: size,
  first: arrow,
  second: arrow,
  leader: arrow,
  size,
  centerMark: oneOf('dimensionStyle.mark', ['none', 'mark', 'line']),
  markSize: size,
  joggedAngle: 'angle',
  dimarcsym: oneOf('dimensionStyle.arcSign', [0, 1, 2]),
  textStyleId: 'textStyle',
  textColor: 'color',
  fillColor: 'filling',
  height: factor,
  fractionHeightScale: factor,
  vertical: oneOf(`${PREFIX}.place`, ['top', 'middle', 'bottom', 'external']),
  horizontal: oneOf('dimensionStyle.along', ['middle', 'first', 'second']),
  viewDirect: oneOf('dimensionStyle.direction', ['leftToRight', 'rightToLeft']),
  offsetToLine: size,
  textAlign: align,
  angleTextAlign: align,
  dimScale: factor,
  dimtmove: oneOf(`${PREFIX}.move`, [0, 1, 2]),
  dimatfit: oneOf(`${PREFIX}.fitRule`, [0, 1, 2, 3]),
  unitFormat: oneOf(`${PREFIX}.unit`, Object.values(UnitFormat)),
  'primaryUnit.angular.unitFormat': oneOf('dimensionStyle.angle', Object.values(AngularUnitFormat)),
  precision: places,
  altPrecision: places,
  fractionFormat: oneOf('dimensionStyle.fraction', ['level', 'diagonal', 'unstacked']),
  round: size,
  scaleFactor: factor,
  subUnitFactor: factor,
  placement: oneOf('dimensionStyle.placement', ['after', 'below']),
  method: oneOf(`${PREFIX}.tolerance`, Object.values(ToleranceMethod)),
  heightScale: factor,
  verticalPosition: oneOf('dimensionStyle.level', ['bottom', 'middle', 'top']),
  alignment: oneOf('dimensionStyle.stack', ['operator', 'decimal']),
}

/**
 * An empty range is a number without limits. Whatever is neither a switch nor a number, a missing
 * value included, is edited as text.
 */
const usualControl = (value: unknown): StyleControl =>
  typeof value === 'boolean' ? 'switch' : typeof value === 'number' ? {} : 'text'

/** Whether another value makes this one idle. */
function isIdle(path: string, { line, alternateUnit, tolerance }: StyleGroups): boolean {
  // A fixed length counts only while its switch is on.
  if (path === 'line.extendLine.fixLength') return !line.extendLine.fixedLengthDimLine
  // The switch itself is exempt, since a disabled one could never be turned on again.
  if (path.startsWith('alternateUnit.')) return !alternateUnit.enable && path !== 'alternateUnit.enable'
  // In the same way the method stays open, as choosing another one is what wakes the other
  // tolerance fields.
  return path.startsWith('tolerance.') && tolerance.method === ToleranceMethod.NONE && path !== 'tolerance.method'
}

/**
 * Fields that are shown together under one heading.
 */
export interface Section {
  /** Of a part of the group; empty for a group that has none. */
  message: string
  /**
   * Their names are full paths, such as "line.extendLine.fixLength", and so unique within a style.
   */
  fields: StyleField[]
}

export const styleGroupNames = Object.keys(styleDefaults) as (keyof StyleGroups)[]

function sectionOf(path: string, record: object, groups: StyleGroups): Section {
  // The names come from the defaults, so a field exists even where the style has no value. The
  // text style is put in front by hand, as getAllDim also copies it separately.
  const names = [...(path === 'text' ? ['textStyleId'] : []), ...Object.keys(record)]
  const fields = names.map((name): StyleField => {
    const at = `${path}.${name}`
    const value = readPath(groups, at)
    // The path goes before the bare name: the unitFormat of primaryUnit.angular gets the angular
    // formats, any other unitFormat the general ones.
    const control = controls[at] ?? controls[name] ?? usualControl(value)
    return { name: at, message: `dimensionStyle.${name}`, control, value, disabled: isIdle(at, groups) }
  })
  return { message: path.includes('.') ? `dimensionStyle.${path}` : '', fields }
}

/** The fields of one group, in its parts. */
export function sectionsOf(group: keyof StyleGroups, groups: StyleGroups): Section[] {
  // A group is either flat or made of parts: as soon as it holds one object, plain values beside
  // it get no field.
  const parts = Object.entries(styleDefaults[group]).filter(([, value]) => typeof value === 'object')
  // A flat group becomes one section without a heading, with the group's name as its path.
  if (!parts.length) return [sectionOf(group, styleDefaults[group], groups)]
  return parts.map(([part, record]) => sectionOf(`${group}.${part}`, record as object, groups))
}
