/** Into which the server may convert a whole drawing. */
export const fileKinds = ['dwg', 'dxf'] as const
