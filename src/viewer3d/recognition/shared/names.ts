/** A letter for each measure of a family of parts, with the text that is shown for it. */
type Names = Readonly<Record<string, string>>

/**
 * The full set of bracket letters. The key test below accepts each of them, so N or T passes it
 * even though `BracketStructuredNameMap` stops at G.
 */
export const BracketStructuredDisplayName: Names = {
  A: 'groove width',
  B: 'groove width at the bottom',
  C: 'length',
  D: 'depth through the assembly hole',
  E: 'plate thickness',
  F: 'hole center to glass edge',
  G: 'hole center to bottom',
  N: 'distance between the nuts',
  P: 'assembly plate length',
  Q: 'assembly plate to end',
  R: 'assembly plate width',
  S: 'assembly plate thickness',
  T: 'assembly plate to groove bottom',
}

/**
 * There is no J, so a measure under that letter fails the key test and doesn't reach the results.
 */
export const TongueStructuredDisplayName: Names = {
  A: 'tab depth',
  B: 'tab width',
  C: 'tab height',
  D: 'bridge height',
  E: 'bridge angle',
  F: 'hole diameter',
  G: 'hole center to front',
  H: 'base length',
  I: 'base width',
  K: 'bend unfold length',
  L: 'number of bends',
  M: 'bend angles',
}

export const SpacerStructuredDisplayName: Names = { A: 'length', B: 'width', C: 'height', R: 'top radius' }

/**
 * Letters follow the positions in a pin's list of dimensions: `getPinApiRes` turns index 0 into A
 * and index 11 into L. Giving a letter another meaning therefore also means moving its number in
 * that list.
 */
export const PinStructuredDisplayName: Names = {
  A: 'matching angle',
  B: 'number of notches',
  C: 'step thickness',
  D: 'width at the large end',
  E: 'width at the small end',
  F: 'largest diameter',
  G: 'height',
  H: 'base length',
  I: 'base width',
  J: 'base diameter',
  K: 'jaw depth',
  L: 'jaw width',
}

/**
 * Keeps the order of `letters`. One that `names` lacks would still become a key, with undefined as
 * its text, so each letter must exist in the source map.
 */
const pick = (names: Names, letters: string): Names =>
  Object.fromEntries([...letters].map((letter) => [letter, names[letter]]))

export const BracketStructuredNameMap = pick(BracketStructuredDisplayName, 'ABCDEFG')
/** Some letters mean something else for an aluminium bracket, one of them only where nuts take the plate's place. */
export const getIronBracketDisplayName = (hasNuts: boolean): Names => ({
  ...BracketStructuredDisplayName,
  E: 'height',
  ...(hasNuts && { Q: 'hole center to end' }),
})
/**
 * Leaves out B, D and G. It is built without nuts, so Q reads 'assembly plate to end' here, while
 * results for a bracket with nuts show 'hole center to end'.
 */
export const IronBracketStructuredNameMap = pick(getIronBracketDisplayName(false), 'ACEFNPQRST')
/** Bases are known by name, but nothing measures them. */
export const BaseStructuredNameMap: Names = {}
export const TongueStructuredNameMap = TongueStructuredDisplayName
export const SpacerStructuredNameMap = SpacerStructuredDisplayName
export const PinStructuredNameMap = PinStructuredDisplayName

/**
 * Records carry fields such as `solidIds` beside their letters; this test is what keeps them out
 * of the measures.
 */
const isKeyOf = (names: Names) => (key: string) => Object.hasOwn(names, key)
export const isBracketStructuredKey = isKeyOf(BracketStructuredDisplayName)
export const isTongueStructuredKey = isKeyOf(TongueStructuredDisplayName)
export const isSpacerStructuredKey = isKeyOf(SpacerStructuredDisplayName)
export const isPinStructuredKey = isKeyOf(PinStructuredDisplayName)

/**
 * `satisfies` checks the values yet keeps the literal keys, from which `PartType` is derived.
 * Annotated as `Record<string, Names>`, that type would accept any string.
 */
const families = {
  BracketWithHoles: BracketStructuredNameMap,
  BracketWithNut: BracketStructuredNameMap,
  AluminiumAlloyBracket: IronBracketStructuredNameMap,
  WedgeBase: BaseStructuredNameMap,
  CircularBase: BaseStructuredNameMap,
  TTongue: TongueStructuredNameMap,
  BridgeTongue: TongueStructuredNameMap,
  StereoscopicBentTongue: TongueStructuredNameMap,
  TriangularSpacer: SpacerStructuredNameMap,
  TrapezoidalSpacer: SpacerStructuredNameMap,
  SquareSpacer: SpacerStructuredNameMap,
  StraightNailPost: PinStructuredNameMap,
  StraightNailPostWithEdge: PinStructuredNameMap,
  ClampNailPost: PinStructuredNameMap,
  ClampNailPostWithEdge: PinStructuredNameMap,
} satisfies Record<string, Names>

export type PartType = keyof typeof families

/** The measures of a type of parts. */
export function getAttachmentsNameMap(typeName: string): Names {
  // A base gives an empty map, whereas an unknown name throws. A plain lookup would find inherited
  // members for a name such as `toString`.
  if (!Object.hasOwn(families, typeName)) throw new Error(`${typeName} not found`)
  return families[typeName as PartType]
}
