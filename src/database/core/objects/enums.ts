import { ownNames } from '#common/objects.ts'

/** Object snap kinds. */
export const OsnapEnum = ownNames([
  'point',
  'end',
  'quadrant',
  'mid',
  'center',
  'geoCenter',
  'nearest',
  'perpendicular',
  'intersection',
  'guidesIntersection',
  'extensionPoint',
  'insert',
  'tangentPoint',
  'parallelPoint',
  'hLine',
  'vLine',
  'tempTracking',
  'tempTrack45Deg',
])
export type OsnapKind = keyof typeof OsnapEnum

/** Snap kinds as typed at the command line. */
export const AbbrOsnapEnum = {
  end: 'end',
  qua: 'qua',
  mid: 'mid',
  cen: 'cen',
  nea: 'nea',
  per: 'per',
  ins: 'ins',
  int: 'int',
  ext: 'ext',
  tan: 'tan',
  par: 'par',
  non: 'non',
  // Macros and stored settings say "gec".
  gce: 'gec',
} as const

/** How finely curves are cut into segments for drawing. */
export const PrecisionLevel = { high: 0, middle: 1, lower: 2, veryLow: 3, superLow: 4 } as const
export type PrecisionLevel = (typeof PrecisionLevel)[keyof typeof PrecisionLevel]

/** What an identifier held by an entity names. */
export const RefIdType = {
  TextStyle: 0,
  HatchPattern: 1,
  MLeaderStyle: 2,
  Layer: 3,
  DimensionStyle: 4,
  DatumIdentifierStyle: 5,
  DimAssoc: 6,
  Extract: 7,
  Symbol: 8,
  LineType: 9,
  FontFamily: 10,
  MSRStyle: 11,
  TableStyle: 12,
} as const
export type RefIdType = (typeof RefIdType)[keyof typeof RefIdType]

/** Icons of grips, snap marks and coordinate systems. `border` scales with the drawing, the others keep their size. */
export const IconEnum = ownNames([
  'vertex',
  'vertexCenter',
  'vertexArrow',
  'vertexRotate',
  'vertexTriangle',
  'border',
  'endPointSnap',
  'midPointSnap',
  'centerPointSnap',
  'quadrantSnap',
  'intersectionSnap',
  'guidesIntersectionSnap',
  'insert',
  'dropFeetPointSnap',
  'tangentPointSnap',
  'parallePointSnap',
  'nearestSnap',
  'extensionSnap',
  'pointSnap',
  'tempTracking',
  'centerTrackPoint',
  'geoCenterTrackPoint',
  'ucs',
  'gapCircle',
  // Figures of point objects.
  'point',
  'levelAndVerticalLine',
  'twoSlantLine',
  'verticalLine',
  'pointAndCircle',
  'circle',
  'circleAndLevelAndVerticalLine',
  'circleAndTwoSlantLine',
  'circleAndVerticalLine',
  'pointAndRect',
  'rect',
  'rectAndLevelAndVerticalLine',
  'rectAndTwoSlantLine',
  'rectAndVerticalLine',
  'pointAndRectAndCircle',
  'rectAndCircle',
  'rectAndCircleAndLVLine',
  'rectAndCircleAndTwoSlantLine',
  'rectCircleVerticalLine',
])
export type IconKind = keyof typeof IconEnum

/** What the vertex editor does with a grip: stretch, add a vertex, delete one, or the entity's own action. */
export const VertexEditorType = ownNames(['MV', 'ADD', 'DEL', 'CUS'])

/** Commands for which an entity may want to do something of its own in place of the general way. */
export const CmdTypeEnum = ownNames(['CLONE', 'MOVE', 'ROTATE', 'SCALE', 'HATCH', 'CHAMFER'])
export type CmdTypeEnum = keyof typeof CmdTypeEnum

export const DrawingMode = ownNames(['read', 'edit'])
export type DrawingMode = keyof typeof DrawingMode

export const drawingStatus = ownNames(['imported', 'loaded'])
