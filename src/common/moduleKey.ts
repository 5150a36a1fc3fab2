/** The disciplines as projects and layer standards number them. */
export const moduleKey = { ARCH: 1, MECHANICAL: 2, ELECTRIC: 3, HVAC: 4, WSD: 5, STRUCTURE: 7 } as const
export type ModuleNumber = (typeof moduleKey)[keyof typeof moduleKey]
