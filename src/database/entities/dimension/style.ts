import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'

/** What a dimension style says, in groups. Lengths are drawing units before the overall scale. */

export const BY_LAYER_WEIGHT = -1
export const BY_BLOCK_WEIGHT = -2

/** Hundredths of a millimetre; stored as text by some writers. */
export type StyleWeight = number | string

export interface LineGroup {
  dimensionLine: {
    color: string
    style: string
    weight: StyleWeight
    /** Of the two halves. The arrowhead goes with its half. */
    hideLine1: boolean
    hideLine2: boolean
    /** How far the line goes on past ticks. */
    dimdle: number
    /** From one baseline dimension to the next. */
    dimdli: number
  }
  extendLine: {
    color: string
    lineStyle1: string
    lineStyle2: string
    weight: StyleWeight
    hideLine1: boolean
    hideLine2: boolean
    /** The gap between the measured point and the line. */
    originOffset: number
    /** How far the line goes on past the dimension line. */
    beyondLength: number
    /** Of the whole line; negative when it follows the measured point. */
    fixLength: number
    fixedLengthDimLine?: boolean
  }
}

export interface ArrowGroup {
  first: string
  second: string
  leader: string
  size: number
  centerMark: 'none' | 'mark' | 'line'
  markSize: number
  /** Radians. */
  joggedAngle: number
  /** The sign of arc lengths: 0 before the text, 1 above it, 2 none. */
  dimarcsym: number
}

export type TextVertical = 'top' | 'middle' | 'bottom' | 'external'
export type TextAlign = 'align' | 'level' | 'iso'

export interface TextGroup {
  textStyleId?: string
  textColor: string
  fillColor: string
  height: number
  fractionHeightScale: number
  border: boolean
  vertical: TextVertical
  horizontal: 'middle' | 'first' | 'second' | 'top'
  viewDirect: 'leftToRight' | 'rightToLeft'
  offsetToLine: number
  /** Along the dimension line, level, or level only when it stands outside. */
  textAlign: TextAlign
  angleTextAlign: TextAlign
}

export interface FitGroup {
  dimScale: number
  /** The dimension line is drawn between the extension lines also when the text stands outside. */
  dimtofl: boolean
  /** The text is placed by hand. */
  dimupt: boolean
  /** What a moved text does: 0 takes the dimension line along, 1 gets a leader, 2 goes alone. */
  dimtmove: number
  /** What goes outside when space is short: 0 text and arrows, 1 the arrows first, 2 the text first, 3 what fits best. */
  dimatfit: number
  /** Arrows that don't fit inside are left out. */
  dimsoxd: boolean
  /** The text always stays inside. */
  dimtix: boolean
}

export const UnitFormat = {
  DECIMAL: 'decimal',
  ENGINEERING: 'engineering',
  SCIENTIFIC: 'scientific',
  FRACTION: 'fraction',
} as const
export type UnitFormat = (typeof UnitFormat)[keyof typeof UnitFormat]

export const AngularUnitFormat = { DECIMAL: 'decimal', DMS: 'dms', GRAD: 'grad', RADIAN: 'radian' } as const
export type AngularUnitFormat = (typeof AngularUnitFormat)[keyof typeof AngularUnitFormat]

export type FractionFormat = 'level' | 'diagonal' | 'unstacked'

export interface PrimaryUnitGroup {
  linear: {
    unitFormat: UnitFormat
    precision: number
    fractionFormat: FractionFormat
    decimalSeparator: string
    round: number
    /** By which lengths are multiplied; a negative one counts in layouts only. */
    dimlfac: number
    scaleApplyToLayout: boolean
    prefix: string
    suffix: string
    leading: boolean
    trailing: boolean
  }
  /** Older records lack it. */
  angular?: { unitFormat: AngularUnitFormat; precision: number; leading: boolean; trailing: boolean }
}

export interface AlternateUnitGroup {
  enable: boolean
  unitFormat: UnitFormat
  precision: number
  round: number
  scaleFactor: number
  prefix: string
  suffix: string
  leading: boolean
  trailing: boolean
  placement: 'after' | 'below'
  subUnitFactor: number
  subUnitSuffix: string
  zeroFeet: boolean
  zeroInches: boolean
}

export const ToleranceMethod = {
  NONE: 'none',
  SYMMETRICAL: 'symmetrical',
  DEVIATION: 'deviation',
  LIMITS: 'limits',
  /** The value in a frame. */
  BASIC: 'basic',
} as const
export type ToleranceMethod = (typeof ToleranceMethod)[keyof typeof ToleranceMethod]

export interface ToleranceGroup {
  method: ToleranceMethod
  precision: number
  upper: number
  lower: number
  heightScale: number
  verticalPosition: 'bottom' | 'middle' | 'top'
  alignment: 'operator' | 'decimal'
  zeroInches: boolean
  zeroFeet: boolean
  leading: boolean
  trailing: boolean
  altLeading: boolean
  altTrailing: boolean
  altZeroInches: boolean
  altZeroFeet: boolean
  altPrecision: number
}

export interface StyleGroups {
  line: LineGroup
  arrow: ArrowGroup
  text: TextGroup
  fit: FitGroup
  primaryUnit: PrimaryUnitGroup
  alternateUnit: AlternateUnitGroup
  tolerance: ToleranceGroup
}

type DeepPartial<T> = { [K in keyof T]?: T[K] extends object ? DeepPartial<T[K]> | null : T[K] | null }
/** What a dimension or one use of a style sets itself. */
export type StyleOverrides = DeepPartial<StyleGroups>

const { byBlock, none } = DEFAULT_COLOR
const { byLayer } = LINE_TYPE

export const styleDefaults: StyleGroups = {
  line: {
    dimensionLine: {
      color: byBlock,
      style: byLayer,
      weight: BY_LAYER_WEIGHT,
      hideLine1: false,
      hideLine2: false,
      dimdle: 0,
      dimdli: 3.75,
    },
    extendLine: {
      color: byBlock,
      lineStyle1: byLayer,
      lineStyle2: byLayer,
      weight: BY_LAYER_WEIGHT,
      hideLine1: false,
      hideLine2: false,
      originOffset: 0.625,
      beyondLength: 1.25,
      fixLength: -1,
      fixedLengthDimLine: false,
    },
  },
  arrow: {
    first: 'closedFilled',
    second: 'closedFilled',
    leader: 'closedFilled',
    size: 2.5,
    centerMark: 'mark',
    markSize: 2.5,
    joggedAngle: Math.PI / 4,
    dimarcsym: 0,
  },
  text: {
    textColor: byBlock,
    fillColor: none,
    height: 3.5,
    fractionHeightScale: 1,
    border: false,
    vertical: 'top',
    horizontal: 'middle',
    viewDirect: 'leftToRight',
    offsetToLine: 0.625,
    textAlign: 'align',
    angleTextAlign: 'align',
  },
  fit: { dimScale: 1, dimtofl: true, dimupt: false, dimtmove: 0, dimatfit: 3, dimsoxd: false, dimtix: false },
  primaryUnit: {
    linear: {
      unitFormat: UnitFormat.DECIMAL,
      precision: 0,
      fractionFormat: 'level',
      decimalSeparator: '.',
      round: 0,
      dimlfac: 1,
      scaleApplyToLayout: false,
      prefix: '',
      suffix: '',
      leading: false,
      trailing: false,
    },
    angular: { unitFormat: AngularUnitFormat.DECIMAL, precision: 0, leading: false, trailing: false },
  },
  alternateUnit: {
    enable: false,
    unitFormat: UnitFormat.DECIMAL,
    precision: 0,
    round: 0,
    scaleFactor: 1,
    prefix: '',
    suffix: '',
    leading: true,
    trailing: false,
    placement: 'after',
    subUnitFactor: 100,
    subUnitSuffix: '',
    zeroFeet: true,
    zeroInches: true,
  },
  tolerance: {
    method: ToleranceMethod.NONE,
    precision: 0,
    upper: 0.005,
    lower: 0.005,
    heightScale: 0.7,
    verticalPosition: 'bottom',
    alignment: 'operator',
    zeroInches: true,
    zeroFeet: true,
    leading: false,
    trailing: false,
    altLeading: false,
    altTrailing: false,
    altZeroInches: true,
    altZeroFeet: true,
    altPrecision: 1,
  },
}

/** The parts of a style record: one set for all dimensions, and what single kinds have of their own. */
export const DimensionStyleUses = {
  ALL_DIM: 'allDim',
  LINEAR: 'linear',
  ANGULAR: 'angular',
  RADIUS: 'radius',
  DIAMETER: 'diameter',
  LEADER_TOLERANCE: 'leaderTolerance',
  ORDINATE: 'ordinate',
  ALTERNATE: 'alternate',
} as const
export type DimensionStyleUses = (typeof DimensionStyleUses)[keyof typeof DimensionStyleUses]

const uses: Readonly<Record<string, DimensionStyleUses>> = {
  [ObjectNameEnum.AlignedDimension]: DimensionStyleUses.LINEAR,
  [ObjectNameEnum.RotatedDimension]: DimensionStyleUses.LINEAR,
  [ObjectNameEnum.ContinueDimension]: DimensionStyleUses.LINEAR,
  [ObjectNameEnum.AxisNetDimension]: DimensionStyleUses.LINEAR,
  [ObjectNameEnum.AngularDimension]: DimensionStyleUses.ANGULAR,
  [ObjectNameEnum.PointAngularDimension]: DimensionStyleUses.ANGULAR,
  [ObjectNameEnum.RadialDimension]: DimensionStyleUses.RADIUS,
  [ObjectNameEnum.JoggedDimension]: DimensionStyleUses.RADIUS,
  [ObjectNameEnum.DiametricDimension]: DimensionStyleUses.DIAMETER,
  [ObjectNameEnum.OrdinateDimension]: DimensionStyleUses.ORDINATE,
  [ObjectNameEnum.LeaderDimension]: DimensionStyleUses.LEADER_TOLERANCE,
  [ObjectNameEnum.FeatureControlFrame]: DimensionStyleUses.LEADER_TOLERANCE,
}

/** The part that belongs to a type of dimension; none for those that follow the common set. */
export const useOf = (typeName: string | undefined): DimensionStyleUses | undefined =>
  typeName === undefined ? undefined : uses[typeName]
