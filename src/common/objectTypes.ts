/**
 * Name and numeric code of every type that a drawing stores. Identifiers begin with the code, so a code once
 * given away stays as it is: new types are added at the end. Plug-in objects have no code of their own; they
 * travel under that of the class they extend, with `customType`.
 */
const types = {
  Project: ['project', 1],
  Drawing: ['drawing', 3],
  Line: ['line', 4],
  Arc: ['arc', 5],
  Circle: ['circle', 6],
  Layer: ['layer', 7],
  Ellipse: ['ellipse', 8],
  EllipseArc: ['ellipseArc', 9],
  Polyline: ['polyline', 10],
  PolylinePlus: ['polylinePlus', 11],
  Ray: ['ray', 12],
  XLine: ['xLine', 13],
  Rect: ['rect', 14],
  Polygon: ['polygon', 15],
  Spline: ['spline', 16],
  Point: ['point', 17],
  Face: ['face', 18],
  Empty: ['empty', 19],
  Annotation: ['annotation', 20],
  MultiText: ['multiText', 21],
  Hatch: ['hatch', 22],
  Table: ['table', 23],
  OleImage: ['oleImage', 24],
  AreaCoverage: ['areaCoverage', 25],
  LayerGroup: ['layerGroup', 30],
  Group: ['group', 31],
  Layout: ['layout', 32],
  Extract: ['extract', 33],
  Symbol: ['symbol', 34],
  SortentsTable: ['sortentsTable', 35],
  Ucs: ['ucs', 36],
  Udo: ['udo', 37],
  SharedUdo: ['sharedUdo', 38],
  BlockReference: ['blockReference', 39],
  CustomBlockEntity: ['customBlockEntity', 40],
  RectArray: ['rectArray', 41],
  PolarArray: ['polarArray', 42],
  PathArray: ['pathArray', 43],
  Device: ['device', 44],
  PlotSetting: ['plotSetting', 50],
  LineType: ['lineType', 51],
  HatchPattern: ['hatchPattern', 52],
  TextStyle: ['textStyle', 53],
  TableStyle: ['tableStyle', 54],
  DimensionStyle: ['dimensionStyle', 55],
  DimAssoc: ['dimAssoc', 56],
  Dimension: ['dimension', 60],
  AlignedDimension: ['alignedDimension', 61],
  RotatedDimension: ['rotatedDimension', 62],
  ContinueDimension: ['continueDimension', 63],
  AngularDimension: ['angularDimension', 64],
  PointAngularDimension: ['pointAngularDimension', 65],
  ArcLengthDimension: ['arcDimension', 66],
  RadialDimension: ['radialDimension', 67],
  DiametricDimension: ['diametricDimension', 68],
  JoggedDimension: ['joggedDimension', 69],
  OrdinateDimension: ['ordinateDimension', 70],
  LeaderDimension: ['leaderDimension', 71],
  FeatureControlFrame: ['featureControlFrame', 72],
  DatumIdentifier: ['datumIdentifier', 73],
  CenterMark: ['centerMark', 74],
  PartSequence: ['partSequence', 75],
  SurfaceRoughness: ['surfaceRoughness', 76],
  Viewport: ['viewport', 95],
  MLeader: ['mLeader', 809],
  MLeaderStyle: ['mLeaderStyle', 810],
  ModelViewport: ['modelViewport', 811],
  SymbolDimension: ['symbolDimension', 812],
} as const satisfies Record<string, readonly [name: string, code: number]>

type Types = typeof types
type Member = keyof Types
export type StoredTypeName = Types[Member][0]

/** Block references that the editor treats as types of their own; stored drawings know them as block references. */
const localTypes = {
  Frame: 'frame',
  ExternalReference: 'externalReference',
  AxisNetDimension: 'AxisNetDimension',
  Wall: 'wall',
  Pillar: 'pillar',
  Room: 'room',
} as const

export const ObjectNameEnum = {
  ...(Object.fromEntries(Object.entries(types).map(([member, [name]]) => [member, name])) as {
    readonly [M in Member]: Types[M][0]
  }),
  ...localTypes,
}

/** Type code by type name. */
export const TypeEnum = Object.fromEntries(Object.values(types)) as { readonly [N in StoredTypeName]: number } & {
  readonly [name: string]: number | undefined
}

export const TypeEnumSet: ReadonlySet<number> = new Set(Object.values(types).map(([, code]) => code))

const nameByCode: ReadonlyMap<number, StoredTypeName> = new Map(
  Object.values(types).map(([name, code]) => [code, name]),
)

/** The type name of a code, or nothing for a code that names no type. */
export function getTypeName(code: number | string | undefined): StoredTypeName | undefined {
  return nameByCode.get(Number(code))
}

/** The name in force for a type name that a record carries; old records say "polyline". */
export function convertTypeName(name: string): string {
  return name === ObjectNameEnum.Polyline ? ObjectNameEnum.PolylinePlus : name
}

/** Kinds of batch items that change no object's record. */
export const EspecialTypeEnum = { setEntityMatrix: 'setEntityMatrix' } as const
export const MATRIX_PATCH_CODE = -1
/** An item that changes nothing, and tells how steps read now, or what one meant for things that are gone. */
export const STEPS_CODE = -2
/** The type of the item that says what a step has read. */
export const READS_CODE = -3
/** What these say is for other pages: no object of the drawing is meant. */
export const isAboutSteps = (type: number): boolean => type === STEPS_CODE || type === READS_CODE
