/*
 * Checks the bracket recognition on sample parts with a plate and with nuts, each in several
 * places, so that neither the measures nor the frame may depend on where the part stands. Two
 * further tests cover repeated solids and the grouping of lines by direction.
 */
import { describe, expect, test } from 'vitest'
import { loadPart, partPlaces } from '#testing/parts.ts'
import { outerEdges } from '../shared/edges.ts'
import { angle, groupLines } from './lines.ts'
import { recognitionIronBracket } from './recognitionIronBracket.ts'
import { getUFaceProjectDirection, recognitionUFace } from './uFaces.ts'

/**
 * E adds the inner arm of 30, the 10 below the groove and the plate's 6, which makes 46; T and S
 * are the last two by themselves.
 */
const measures = {
  AluminiumAlloyBracket: { A: 12, C: 120, E: 30 + 10 + 6, P: 60, Q: 20, R: 22, S: 6, T: 10 },
  // From the holes it is 40 to the upper ends of the arms.
  AluminiumAlloyBracketWithNuts: { A: 12, C: 120, F: 40, N: 60, Q: 20 },
}

describe.each(Object.entries(measures))('%s', (name, expected) => {
  test.each(partPlaces)('%s', (_, matrix) => {
    const solids = loadPart(name, matrix)
    // Reversed input shows that the order of the solids doesn't matter.
    const bracket = recognitionIronBracket(solids.toReversed())!
    for (const [letter, value] of Object.entries(expected)) expect(bracket[letter], letter).toBeCloseTo(value, 4)
    expect(bracket.solidIds.toSorted()).toEqual(solids.map((solid) => solid.index()).toSorted())

    const { x, y, z } = bracket.localCS
    expect(x.clone().cross(y).dot(z)).toBeCloseTo(1, 6)
    // Turns the axes back into the part's own frame, where one expectation fits all places.
    const own = [x, y].map((axis) => axis.clone().transformDirection(matrix.clone().invert()))
    expect(Math.abs(own[0].y)).toBeCloseTo(1, 6)
    // From the middle of the body to the plate, or to the nuts.
    expect(own[1].z).toBeCloseTo(-1, 6)
  })
})

test('a body that is given twice counts once', () => {
  const [body, plate] = loadPart('AluminiumAlloyBracket')
  const [again] = loadPart('AluminiumAlloyBracket')
  expect(recognitionIronBracket([body, again, plate])).toMatchObject({ hasNuts: false, C: 120 })
  // Two equal bodies shrink to one solid, too few for a bracket.
  expect(recognitionIronBracket([body, again])).toBeUndefined()
})

test('edges of one direction are one group, whichever way round they run', () => {
  const directions = [
    [1, 0],
    [1, 1],
    [0, 1],
    [-1, 1],
    [-1, 0],
    [-1, -1],
    [0, -1],
    [1, -1],
  ]
  // Starting at (2, 3) instead of the origin shows that only the difference of the points counts.
  for (const [i, [x, y]] of directions.entries())
    expect(angle({ x: 2, y: 3 }, { x: 2 + x, y: 3 + y })).toBeCloseTo((i * Math.PI) / 4, 9)

  const [end] = recognitionUFace(loadPart('AluminiumAlloyBracket')[0])
  const { groupInfo } = groupLines(outerEdges(end!), getUFaceProjectDirection(end!))
  // Upright are the arms inside and outside; across lie the bottom, the groove's and the arms' ends.
  expect(groupInfo.map((group) => group.map(({ l }) => Math.round(Math.sqrt(l))).sort((a, b) => a - b))).toEqual(
    expect.arrayContaining([
      [30, 30, 40, 40],
      [5, 5, 12, 22],
    ]),
  )
})
