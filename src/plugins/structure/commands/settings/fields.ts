/*
 * Describes the pages and fields of the two setting dialogs as data, one for wall pillars and one
 * for columns. Small builders turn a field name into a `ParamField` whose message key follows from
 * that name, and the lists of groups are put together from them. `settingDialogs` joins each list
 * with its default record and its footer buttons. A new field therefore needs a place in a group
 * and a message, and its name must match the property in the setting.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import {
  DimensionSideEnum,
  NumberOrderEnum,
  NumberStartEnum,
  PanelTabEnum,
  SeismicGrade,
  StructureObjectNameEnum,
} from '../../names.ts'
import { defineColumnSetting, defineWallPillarSetting, MergeRule, mergeKeys } from '../../settings/defaults.ts'
import { concreteGrades, ReinforcementGrade } from '../bars/grades.ts'

/** A page of a setting. Each field names its place in the group, also as "diff.barB.ul". */
export interface FieldGroup {
  /**
   * Also the property of the setting that holds these fields, as `defineColumnSetting.GBCS` shows
   * for the page of that key.
   */
  key: keyof typeof PanelTabEnum
  fields: readonly ParamField[]
}

const MESSAGE = 'structure.setting'

/**
 * `more` is spread last and wins: `number('tendonMaxDis', 'mm', { min: 1 })` keeps the upper bound
 * of 1e6 but starts at 1 instead of 0. The label is looked up as "structure.setting.tendonMaxDis".
 */
const number = (field: string, unit?: string, more: Partial<ParamField> = {}): ParamField => ({
  ...{ field, message: `${MESSAGE}.${field}`, kind: 'number', default: 0, min: 0, max: 1e6, unit },
  ...more,
})
const text = (field: string): ParamField => ({ field, message: `${MESSAGE}.${field}`, kind: 'text', default: '' })
const yesNo = (field: string): ParamField => ({ field, message: `${MESSAGE}.${field}`, kind: 'switch', default: false })
/**
 * Options come from `Object.values`, so a numeric enum would list its member names too. Without
 * `isNamed` an option carries its bare value and needs no message, which suits grades that read
 * the same in each language.
 */
const choice = (field: string, values: object, isNamed = true): ParamField => ({
  ...{ field, message: `${MESSAGE}.${field}`, kind: 'select', default: '' },
  options: Object.values(values).map((value) => ({
    value,
    ...(isNamed && { message: `${MESSAGE}.${field}.${value}` }),
  })),
})

/**
 * Part of the first page of both settings: a change here shows in both dialogs.
 */
const detail = [number('protectionLayer'), number('stirrupLineWeight'), number('LR_LineWeight')]
const bars = [
  number('tendonMaxDis', 'mm', { min: 1 }),
  choice('reinforcementGrade', ReinforcementGrade, false),
  choice('stirrupGradeL', ReinforcementGrade, false),
  choice('stirrupGradeH', ReinforcementGrade, false),
  number('stirrupDiameter', 'mm'),
  text('stirrupDiameterList'),
  text('stirrupSpacing'),
]

/**
 * `number` is wrapped in an arrow function inside `map`, because passed directly it would take the
 * index as its `unit`.
 */
const wallPillar: readonly FieldGroup[] = [
  {
    key: PanelTabEnum.HTSZ,
    fields: [
      ...detail,
      number('detailScale', undefined, { min: 1e-6 }),
      ...['tableWidth', 'tableHeight', 'fontHeight'].map((field) => number(field)),
      yesNo('isTableNumberAtBeginning'),
      text('wallPillarElevation'),
      number('dimensionMergeTol'),
      choice('dimensionSide', DimensionSideEnum),
      number('sideC'),
      number('sideD'),
    ],
  },
  {
    key: PanelTabEnum.XJCS,
    fields: [...bars, number('wallLengthSpace', 'mm', { min: 1 }), number('wallThicknessSpace', 'mm', { min: 1 })],
  },
  {
    key: PanelTabEnum.JSSZ,
    fields: [
      number('stirrupCharacteristic', undefined, { max: 10, step: 0.01 }),
      choice('concreteGrade', concreteGrades, false),
      choice('seismicGrade', SeismicGrade),
      number('reinforcementRatio', '%', { max: 100, step: 0.1 }),
    ],
  },
]

/** Shown for the rule that uses it. */
const ofRule = (rule: MergeRule, message: string, field: ParamField): ParamField => ({
  ...field,
  message,
  // Reads the current value of the `mergeRule` field, so switching the rule swaps the fields below
  // it.
  when: ({ mergeRule }) => mergeRule === rule,
})
/**
 * The last page grows with the defaults. Each key in `GBCS.diff` gives two fields: "barB" would
 * give "diff.barB.diff", labelled with the name of the key, and "diff.barB.ul", whose label is the
 * same for all keys.
 */
const column: readonly FieldGroup[] = [
  {
    key: PanelTabEnum.HTSZ,
    fields: [
      ...detail,
      ...['coluTableWidth', 'coluTableHeight', 'textHeight'].map((field) => number(field)),
      yesNo('numberAtTableFirstRow'),
      choice('numberStartClass', NumberStartEnum),
      choice('numberOrder', NumberOrderEnum),
    ],
  },
  { key: PanelTabEnum.XJCS, fields: bars },
  {
    key: PanelTabEnum.GBCS,
    fields: [
      choice('mergeRule', MergeRule),
      ...mergeKeys.map((key) => ofRule('benchmark', `structure.mergeKey.${key}`, text(`benchmarkMerge.${key}`))),
      ...Object.keys(defineColumnSetting.GBCS.diff).flatMap((key) => [
        ofRule('diff', `structure.mergeKey.${key}`, number(`diff.${key}.diff`)),
        ofRule('diff', 'structure.setting.diff.ul', number(`diff.${key}.ul`)),
      ]),
    ],
  },
]

/** What the dialogs of these settings show, and what they begin with. */
export const settingDialogs = {
  [StructureObjectNameEnum.WALL_PILLAR_SETTING]: {
    ...{ groups: wallPillar, defaults: defineWallPillarSetting },
    footer: ['cancel', 'confirm'],
  },
  [StructureObjectNameEnum.COLUMN_SETTING]: {
    ...{ groups: column, defaults: defineColumnSetting },
    footer: ['cancel', 'apply', 'confirm'],
  },
} as const
/**
 * Follows the keys above, so another entry widens the type by itself.
 */
export type SettingDialogType = keyof typeof settingDialogs
