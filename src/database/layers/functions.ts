/**
 * What layers are for: the keys by which tools ask for the layer of what they draw. Each discipline has a list of its
 * own beside this one.
 */
export const LayerTranslateKeyEnum = { DIMENSION: 'DIMENSION' } as const
