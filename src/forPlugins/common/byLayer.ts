/** Numbers that stand for "as the layer has it" and "as the block reference has it" in opacities and line weights. */
export const BY_LAYER = -1
export const BY_BLOCK = -2

export const isByLayer = (value: unknown): boolean => value === BY_LAYER
export const isByBlock = (value: unknown): boolean => value === BY_BLOCK
