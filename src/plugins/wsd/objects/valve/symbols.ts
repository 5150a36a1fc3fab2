/** What the program knows of single symbols of its library. */

const idsOf = (...hashes: string[]): ReadonlySet<string> => new Set(hashes.map((hash) => `s:29:${hash}`))

/** They stand on a pipe or hang from it, so they may as well stay upright in the drawing. The pipe runs on below them. */
const upright = idsOf(
  '46c09891913bea1dfb0da06384e7e3f8',
  '0ab3dab8ed9eaa5b8a7224d86d5fefbb',
  'b0ffd5c49b792216b42ba175f39ad614',
  'eee57e4d667720e3e7a559f7b4a64804',
  '8d60b282843c5afccb1a24c8642d339b',
  'bdf1e1010c00efae59087916564fe1dd',
  '8e2cc9e127d6b0206395f5e1ec28e636',
  '0ce687da220bdc5824dfd888614c4797',
)
const besidePipe = idsOf(
  'f3aaa754c0afdd06c5b143380666e969',
  '6ea1cedbfa7ef4c3c4aa6351cfd6d70b',
  'debaa351a648da66d5730a45d8c697ee',
  'df2e5f6e81ef4a4ceef980a17bcbfba9',
)

export const mayStandUpright = (symbolId = ''): boolean => upright.has(symbolId)
export const leavesPipeWhole = (symbolId = ''): boolean => upright.has(symbolId) || besidePipe.has(symbolId)
