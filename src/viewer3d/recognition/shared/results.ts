/*
 * Turns the records of recognised brackets, pins, tongues and spacers into one common result:
 * labelled measures as text, named view axes and solid numbers. The key tests and display names of
 * each family decide which fields count as measures. View axes are built from the part's own axes,
 * except for tongues, whose record brings them ready-made. Zero measures are left out for every
 * family but tongues.
 */
import { Vector3 } from 'three'
import { getOf, type TSolid, TVertex } from '../../brep/model/shapes.ts'
import { buildVector3, type Coords } from '../../brep/space/vectors.ts'
import { formatAx2, getIsometricAx2, type LocalCS, negated, ORIGIN, type ViewAx2 } from './ax2.ts'
import { boxAlong, fromLocal } from './localBox.ts'
import {
  BracketStructuredDisplayName,
  getIronBracketDisplayName,
  isBracketStructuredKey,
  isPinStructuredKey,
  isSpacerStructuredKey,
  isTongueStructuredKey,
  PinStructuredDisplayName,
  SpacerStructuredDisplayName,
  TongueStructuredDisplayName,
} from './names.ts'

export interface SpecEntry {
  name: string
  displayName: string
  /** With one decimal. */
  value: string | string[]
}

/** What is known of a recognised part. */
export interface AttachmentApiRes {
  type: 'bracket' | 'pin' | 'tongue' | 'spacer'
  subType: string
  spec: SpecEntry[]
  /**
   * Keys are view names and differ by kind: pins have `left` where spacers have `right`, so a
   * reader can't count on a fixed set.
   */
  ax2Map: Record<string, ViewAx2>
  /** By their numbers in the model. */
  solidIds: number[]
}

/** Measures by their letters. */
export type Dimensions = Readonly<Record<string, unknown>>

/**
 * The letters stand beside the other fields in one object, hence the unknown type of an entry;
 * `specOf` sorts out which of them are numbers.
 */
export interface BracketRecord {
  localCS: LocalCS
  center: Coords
  asmHoleCenter: Coords
  solidIds: number[]
  [letter: string]: unknown
}

export interface IronBracketRecord {
  localCS: LocalCS
  solidIds: number[]
  hasNuts: boolean
  asmHoleCenter?: Coords
  [letter: string]: unknown
}

export interface PinRecord {
  /** "A" comes first; base length, width and diameter stand at 7, 8 and 9. */
  dimensions: readonly number[]
  type: string
  /**
   * Numbers may come as text: '4' ends up as 4 in the result.
   */
  solidIds: readonly (number | string)[]
  localCS: { localCS: LocalCS; center: Coords }
}

export interface TongueRecord {
  dimensions: Readonly<Record<string, number | readonly number[]>>
  ax2Map: Record<string, ViewAx2>
  solidIds: number[]
}

/**
 * NaN and infinities become '0.0'. Only tongue results can show that, since the others drop such
 * values.
 */
const written = (value: number) => (Number.isFinite(value) ? value : 0).toFixed(1)

function specOf(
  dimensions: Dimensions,
  isKey: (name: string) => boolean,
  names: Readonly<Record<string, string>>,
): SpecEntry[] {
  // Fields such as `localCS` fail the key test, and a letter without a finite number other than
  // zero is skipped. Entries keep the key order of the record.
  return Object.entries(dimensions).flatMap(([name, value]) =>
    isKey(name) && typeof value === 'number' && Number.isFinite(value) && value !== 0
      ? { name, displayName: names[name], value: written(value) }
      : [],
  )
}

export function getBracketApiRes(subType: string, record?: BracketRecord): AttachmentApiRes | undefined {
  // Without a record the result is undefined, so a caller can pass on a failed recognition
  // unchecked.
  if (!record) return undefined
  const { localCS, center, asmHoleCenter, solidIds } = record
  const { x, y, z } = localCS
  // Makes x × side point along y whichever way the axes are handed. Right-handed axes have x × z =
  // -y, so the product is negative and -z is taken; left-handed ones keep z.
  const side = y.dot(x.clone().cross(z)) > 0 ? z : negated(z)
  return {
    type: 'bracket',
    subType,
    spec: specOf(record, isBracketStructuredKey, BracketStructuredDisplayName),
    ax2Map: {
      front: formatAx2(center, z, x),
      right: formatAx2(center, x, side),
      top: formatAx2(center, y, x),
      isometric: getIsometricAx2(center, localCS),
      'sectionA-A': formatAx2(asmHoleCenter, x, side),
    },
    solidIds,
  }
}

export function getIronBracketApiRes(record?: IronBracketRecord): AttachmentApiRes | undefined {
  if (!record) return undefined
  const { x, y, z } = record.localCS
  // This record holds no centre of the part, so views are placed at `ORIGIN`. Only the section,
  // which takes the place of the right view when there are nuts, uses the assembly hole if it is
  // known.
  const front = formatAx2(ORIGIN, z, x)
  const top = formatAx2(ORIGIN, y, x)
  return {
    type: 'bracket',
    subType: 'IronBracket',
    spec: specOf(record, isBracketStructuredKey, getIronBracketDisplayName(record.hasNuts)),
    ax2Map: record.hasNuts
      ? { front, 'sectionA-A': formatAx2(record.asmHoleCenter ?? ORIGIN, x, negated(z)), top }
      : { front, right: formatAx2(ORIGIN, negated(x), z), top },
    solidIds: record.solidIds,
  }
}

export function getPinApiRes({ dimensions, type, solidIds, localCS: placed }: PinRecord): AttachmentApiRes {
  const { localCS, center } = placed
  const { x, y, z } = localCS
  return {
    type: 'pin',
    subType: type,
    spec: dimensions.flatMap((dimension, i) => {
      // Index 0 becomes A and index 9 becomes J; positions past L have no name and are dropped.
      const name = String.fromCharCode(65 + i)
      // Rounding to hundredths first can lift a value: 0.046 becomes 0.05 and is written '0.1',
      // where one decimal at once would give '0.0'.
      const value = written(Math.round(dimension * 100) / 100)
      // Zero is tested on the written text, so 0.04 goes, and so does -0.04: its '-0.0' reads back
      // as -0, which equals 0.
      if (!isPinStructuredKey(name) || !Number.isFinite(dimension) || Number(value) === 0) return []
      return { name, displayName: PinStructuredDisplayName[name], value }
    }),
    ax2Map: {
      front: formatAx2(center, negated(y), x),
      left: formatAx2(center, negated(x), negated(y)),
      top: formatAx2(center, z, x),
      isometric: getIsometricAx2(center, localCS, true),
    },
    solidIds: solidIds.map(Number),
  }
}

/**
 * A list of values, such as bend angles, is written entry by entry and stays a list under one
 * name.
 */
export function getTongueApiRes(record: TongueRecord | undefined, subType: string): AttachmentApiRes | undefined {
  if (!record) return undefined
  return {
    type: 'tongue',
    subType,
    spec: Object.entries(record.dimensions).flatMap(([name, value]) =>
      isTongueStructuredKey(name)
        ? {
            name,
            displayName: TongueStructuredDisplayName[name],
            value: typeof value === 'number' ? written(value) : value.map(written),
          }
        : [],
    ),
    ax2Map: record.ax2Map,
    solidIds: record.solidIds,
  }
}

export function getSpacerApiRes(
  solids: readonly TSolid[],
  dimensions: Dimensions | undefined,
  localCS: LocalCS,
  subType: string,
): AttachmentApiRes | undefined {
  if (!dimensions) return undefined
  const { x, y, z } = localCS
  // Vertices of all the solids go into one box, so the centre is that of the group, not of one
  // spacer.
  const corners = solids.flatMap((solid) => getOf(solid, TVertex)).map((vertex) => buildVector3(vertex.point()))
  const center = fromLocal(boxAlong(corners, localCS).getCenter(new Vector3()), localCS)
  // 45°. With the model's own axes, -y tilted about x and then turned about z gives (0.5, -0.5,
  // 0.71), and x turned about z gives (0.71, 0.71, 0). The two stay square to each other because
  // the first turn is about x itself.
  const eighth = Math.PI / 4
  return {
    type: 'spacer',
    subType,
    spec: specOf(dimensions, isSpacerStructuredKey, SpacerStructuredDisplayName),
    ax2Map: {
      front: formatAx2(center, negated(y), x),
      right: formatAx2(center, x, y),
      top: formatAx2(center, z, x),
      isometric: formatAx2(
        center,
        negated(y).applyAxisAngle(x, -eighth).applyAxisAngle(z, eighth),
        x.clone().applyAxisAngle(z, eighth),
      ),
    },
    solidIds: indexesOf(solids),
  }
}

/** The numbers of solids in their model; one without a number is left out. */
export const indexesOf = (solids: readonly TSolid[]): number[] =>
  solids.map((solid) => solid.index()).filter((index) => index !== undefined)
