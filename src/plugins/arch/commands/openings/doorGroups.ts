import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { DOOR_CATEGORY_KEYWORDS } from '../../shared/openingKinds.ts'

const { Rotate, Rolling, Double, AirTight, VerticalHinge, AntiExplosion, Spring, Elevator, Folding, PushPull } =
  DOOR_CATEGORY_KEYWORDS

/** The words by which doors say of which kind they are, the usual kinds first. */
const wordsOf = {
  verticalHingedDoor: [VerticalHinge, DOOR_CATEGORY_KEYWORDS.ChildMother],
  swingDoor: [Spring],
  slidingDoor: [PushPull, Elevator],
  foldingDoor: [Folding],
  rollingDoor: [Rolling],
  airTightDoor: [AirTight, Double, AntiExplosion],
  others: [Rotate],
} as const
export type DoorGroup = keyof typeof wordsOf
export const doorGroups = Object.keys(wordsOf) as DoorGroup[]

const LEAVES = ['单扇', '双扇', DOOR_CATEGORY_KEYWORDS.ChildMother]

/** By the number of their leaves, as in the library otherwise. */
function sortDoor(doors: readonly ObjectAttrs[]): ObjectAttrs[] {
  const place = ({ description = '' }: ObjectAttrs) => {
    const found = LEAVES.findIndex((word) => description.includes(word))
    return found < 0 ? LEAVES.length : found
  }
  return doors.toSorted((a, b) => place(a) - place(b))
}

function belongsTo(group: DoorGroup, description: string): boolean {
  if (group === 'verticalHingedDoor' && description.includes(Rotate))
    return description.includes(DOOR_CATEGORY_KEYWORDS.ChildMother)
  return wordsOf[group].some((word) => description.includes(word))
}

/** A door stands in every group that it names. Those that name none are among the others, so that all can be chosen. */
export function doorFilter(doors: readonly ObjectAttrs[]): Record<DoorGroup, ObjectAttrs[]> {
  const found = Object.fromEntries(doorGroups.map((group) => [group, []])) as unknown as Record<
    DoorGroup,
    ObjectAttrs[]
  >
  for (const door of doors) {
    const groups = doorGroups.filter((group) => belongsTo(group, door.description ?? ''))
    for (const group of groups.length ? groups : (['others'] as const)) found[group].push(door)
  }
  return { ...found, verticalHingedDoor: sortDoor(found.verticalHingedDoor) }
}
