/*
 * Gathers the record classes into one table and derives from it the type names by which
 * descriptions refer to them. Classes that compute are imported, while kinds that only read
 * attributes are built on the spot from the shared groups of readers. getDataStore() passes the
 * table's values to the store that it creates, so a new kind has to be entered here to be known
 * there.
 */
import {
  BezierCurve3d,
  BSplineCurve3d,
  Circle3d,
  Ellipse3d,
  Hyperbola3d,
  Line3d,
  OffsetCurve3d,
  Parabola3d,
  TopoCurve2d,
  TrimmedCurve3d,
} from './curves.ts'
import { TFace } from './face.ts'
import { kind, Model, READER, REFERENCE_READER } from './record.ts'
import { TCompound, TCompSolid, TEdge, TShell, TSolid, TVertex, TWire } from './shapes.ts'
import {
  BezierSurface,
  BSplineSurface,
  ConicalSurface,
  CylindricalSurface,
  LinearExtrusionSurface,
  OffsetSurface,
  Plane,
  RectangularTrimmedSurface,
  RevolutionSurface,
  SphericalSurface,
  ToroidalSurface,
} from './surfaces.ts'

/** An operation for each attribute, of the same name. */
const read = <N extends string>(...names: N[]) =>
  Object.fromEntries(names.map((name) => [name, READER(name)])) as Record<N, () => any>

/**
 * Weights fall back to an empty list, so code that loops over them needs no check when a spline
 * has none.
 */
const spline = { ...read('degree', 'periodic', 'rational', 'poles'), weights: READER<number[]>('weights', []) }
/**
 * Read as a reference, because linkBasis() replaces the index in this attribute by the identifier
 * of a record.
 */
const basis = { basisCurve: REFERENCE_READER<TopoCurve2d>('basisCurve') }
/**
 * Each attribute can be read under a short and a long name: vDir() and direction() give the same
 * value.
 */
const placement = {
  ...read('loc', 'vDir', 'vxDir', 'vyDir'),
  location: READER('loc'),
  direction: READER('vDir'),
  xDirection: READER('vxDir'),
  yDirection: READER('vyDir'),
}
const { loc, vDir, location, direction } = placement

/** Every kind of record, by the name of its class. A kind that computes nothing is a row of attributes. */
export const kinds = {
  TVertex,
  TEdge,
  TWire,
  TFace,
  TShell,
  TSolid,
  TCompSolid,
  TCompound,
  Ax1: kind(Model, 'ax1', { loc, vDir, location, direction }),
  Ax2: kind(Model, 'ax2', placement),
  Ax3: kind(Model, 'ax3', placement),
  BezierCurve2d: kind(TopoCurve2d, 'bezierCurve2d', spline),
  BezierSurface,
  BezierCurve3d,
  BSplineSurface,
  SphericalSurface,
  BSplineCurve2d: kind(TopoCurve2d, 'bSplineCurve2d', { ...spline, ...read('knots', 'mults') }),
  BSplineCurve3d,
  Circle3d,
  Circle2d: kind(TopoCurve2d, 'circle2d', read('radius', 'loc', 'vxDir', 'vyDir')),
  ConicalSurface,
  CylindricalSurface,
  Ellipse3d,
  Ellipse2d: kind(TopoCurve2d, 'ellipse2d', {
    ...read('rx', 'ry', 'loc', 'vxDir', 'vyDir'),
    location: READER('loc'),
    xDirection: READER('vxDir'),
    yDirection: READER('vyDir'),
  }),
  Hyperbola3d,
  Hyperbola2d: kind(TopoCurve2d, 'hyperbola2d', read('majorRadius', 'minorRadius', 'loc', 'vxDir', 'vyDir')),
  LinearExtrusionSurface,
  Line2d: kind(TopoCurve2d, 'line2d', read('loc', 'vDir')),
  Line3d,
  OffsetCurve3d,
  OffsetCurve2d: kind(TopoCurve2d, 'offsetCurve2d', { ...basis, ...read('distance') }),
  Parabola3d,
  Parabola2d: kind(TopoCurve2d, 'parabola2d', read('focal', 'loc', 'vxDir', 'vyDir')),
  Plane,
  RectangularTrimmedSurface,
  RevolutionSurface,
  ToroidalSurface,
  TrimmedCurve3d,
  TrimmedCurve2d: kind(TopoCurve2d, 'trimmedCurve2d', { ...basis, ...read('min', 'max') }),
  OffsetSurface,
  Feature: kind(Model, 'feature', {}),
  Drawing: kind(Model, 'drawing', read('name', 'owner', 'ownerId', 'groupId', 'sequence', 'lastModified', 'path')),
}

/**
 * The cast below hides the names from the type checker, so each kind's type name must be its key
 * with a small first letter, as with TEdge and tEdge. A row that breaks this would still compile,
 * but its type would promise the wrong string.
 */
type Names = { readonly [K in keyof typeof kinds]: Uncapitalize<K> }

/** The names by which descriptions call the kinds. */
export const ModelTypeNameEnum = Object.fromEntries(
  Object.entries(kinds).map(([name, Kind]) => [name, Kind.prototype.typeName]),
) as Names
