/** Offset bends: two arcs, a slanted piece, or two elbows with a duct between them. Stored as they stand. */
export const ZigZagStyleEnum = { dbArc: '双弧', cornerJoint: 'cornerJoint', twoElbows: 'twoElbows' } as const
