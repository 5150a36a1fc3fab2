import { describe, expect, test } from 'vitest'
import { loadPart, partPlaces } from '#testing/parts.ts'
import { recognitionIronBracket } from './recognitionIronBracket.ts'

const measures = {
  AluminiumAlloyBracket: { A: 12, C: 120, E: 30 + 10 + 6, P: 60, Q: 20, R: 22, S: 6, T: 10 },
  // From the holes it is 40 to the upper ends of the arms.
  AluminiumAlloyBracketWithNuts: { A: 12, C: 120, F: 40, N: 60, Q: 20 },
}

describe.each(Object.entries(measures))('%s', (name, expected) => {
  test.each(partPlaces)('%s', (_, matrix) => {
    const solids = loadPart(name, matrix)
    const bracket = recognitionIronBracket(solids.toReversed())!
    for (const [letter, value] of Object.entries(expected)) expect(bracket[letter], letter).toBeCloseTo(value, 4)
    expect(bracket.solidIds.toSorted()).toEqual(solids.map((solid) => solid.index()).toSorted())

    const { x, y, z } = bracket.localCS
    expect(x.clone().cross(y).dot(z)).toBeCloseTo(1, 6)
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
  expect(recognitionIronBracket([body, again])).toBeUndefined()
})
