/** What layers are for: the keys by which tools ask for the layer of what they draw. Disciplines add theirs. */
export const LayerTranslateKeyEnum = { DIMENSION: 'DIMENSION' } as const
