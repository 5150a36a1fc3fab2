/** Names by which toolbar, panels and tools find each other. Their spelling is fixed, odd as some of it is. */

export const JIGID = {
  INFO: 'info',
  COMPAREINFO: 'compareInfo',
  DISPLAY: 'display',
  SETTING: 'setting',
  STRUCTURE: 'structure',
  MEASURE: 'measure',
  PROFILE: 'profile',
  PMI: 'PMI',
  VISIBLE: 'visible',
  REFERNECE: 'refernece',
  EXPLODEDVIEW: 'explodedView',
  VIEWPORT: 'viewport',
  EXTRACTION: 'extraction',
  HIDEFACE: 'hideFace',
  OPACITY: 'opacity',
  DISPLAYSETTING: 'displaySetting',
  CHECKDIEFFRENCES: 'checkDifferences',
  PROJECTION: 'projection',
  REFERNECECS: 'referneceCS',
  REFERNECECSMANAGE: 'referneceCSManage',
  REFERNECEOBJ: 'referneceObj',
  REFERNECEOBJMANAGE: 'referneceObjManage',
  STRUCTURETREE: 'structureTree',
  STRUCTUREBOM: 'structureBom',
  EDITHOLE: 'editHole',
  /** What the pointer may pick. */
  SELECT: 'select',
} as const
/**
 * The union of the values above, not of the keys: 'refernece' fits, 'REFERNECE' doesn't. It shares
 * its name with the constant, as types and values have separate namespaces.
 */
export type JIGID = (typeof JIGID)[keyof typeof JIGID]

/**
 * Values can't be derived from their keys: PRODISTANCE stands for 'project_distance' and
 * COORDINATESYSTEM for 'coordinate', while DIC equals its key.
 */
export const MEASUREFUNCID = {
  INTELLIGENTMEASURE: 'intelligent_measure',
  ABSTRACT: 'abstract',
  DISTANCE: 'distance',
  LENGTH: 'length',
  ANGLE: 'angle',
  RADIUS: 'radius',
  AREA: 'area',
  VOLUME: 'volume',
  COORDINATESYSTEM: 'coordinate',
  CLEAR: 'clear',
  REFERENCE: 'reference',
  PRODISTANCE: 'project_distance',
  PROAREA: 'project_area',
  RULER: 'ruler',
  DIC: 'DIC',
  DEC: 'DEC',
  DDVC: 'DDVC',
  ARC_GAUGE: 'arc_gauge',
  DDAR: 'DDAR',
  DDTC: 'DDTC',
  THREAD_GAUGE: 'thread_gauge',
} as const
/**
 * Depends on "as const" above; without it the values would widen and this type would be plain
 * string.
 */
export type MEASUREFUNCID = (typeof MEASUREFUNCID)[keyof typeof MEASUREFUNCID]

/**
 * Five values, such as 'opacity' and 'hideFace', also occur in JIGID, so the text alone doesn't
 * tell which group an id belongs to.
 */
export const DISPLAYFUNCID = {
  COLORING: 'coloring',
  WIREFRAMECOLORING: 'wireframeColoring',
  WIREFRAME: 'wireframe',
  WIREFRAMEHIDE: 'wireframeHide',
  PROJECTION: 'projection',
  OPACITY: 'opacity',
  HIDEFACE: 'hideFace',
  AUTOADJUST: 'autoAdjust',
  KEEPTHEORIGINAL: 'keepTheOriginal',
  SEPARATEDISPLAY: 'separateDisplay',
  OVERLAPPINGDISPLAY: 'overlappingDisplay',
  DIFFERENCEINTERSECTION: 'differenceIntersection',
  DIFFERENCE1_2: 'difference1_2',
  DIFFERENCE2_1: 'difference2_1',
  DISPLAYSETTING: 'displaySetting',
  CHECKDIEFFRENCES: 'checkDifferences',
} as const
export type DISPLAYFUNCID = (typeof DISPLAYFUNCID)[keyof typeof DISPLAYFUNCID]

/**
 * 'bom' here is a different id from 'structureBom' in JIGID.
 */
export const STRUCTUREFUNCID = { SHOWTREE: 'showTree', HIDETREE: 'hideTree', BOM: 'bom' } as const
export type STRUCTUREFUNCID = (typeof STRUCTUREFUNCID)[keyof typeof STRUCTUREFUNCID]

/**
 * Key and value can differ in spelling: MANEGEREFERENCE holds 'manageReference', so search for
 * both when changing one.
 */
export const REFERENCEFUNCID = {
  CREATEREFERENCE: 'createReference',
  MANEGEREFERENCE: 'manageReference',
  CREATECS: 'createCS',
  MANAGECS: 'manageCS',
} as const
export type REFERENCEFUNCID = (typeof REFERENCEFUNCID)[keyof typeof REFERENCEFUNCID]

/**
 * The values are CSS cursor keywords, so a new entry must be one as well to work as a cursor.
 */
export const MOUSESTYLE = {
  DEFAULT: 'default',
  MOVE: 'move',
  GRAB: 'grab',
  ZOOM: 'zoom-in',
  ALIAS: 'alias',
  PROGRESS: 'progress',
  GRABBING: 'grabbing',
  CROSSHAIR: 'crosshair',
} as const
/**
 * Admits just the keywords listed, so another valid CSS cursor such as 'pointer' is a type error
 * until it is added above.
 */
export type MOUSESTYLE = (typeof MOUSESTYLE)[keyof typeof MOUSESTYLE]

/** The world's own coordinate system. */
export const WCS = 'WCS'

/** Those of two models that are compared. */
export const COMPARED = ['WCS_baseAxis', 'WCS_compare'] as const
