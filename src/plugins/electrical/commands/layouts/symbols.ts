/** The symbols of the library by what they are for. They keep these identifiers. */
export const symbols = {
  emergencyWallLight: 's:26:d7b9fbaba4d8af940e366919923730f7',
  flushCeilingLight: 's:26:67ea2ded42450e669c546d42c225215e',
  ceilingLight: 's:26:d86d31d50f59b965b9b507cf6571ab7f',
  windproofLight: 's:26:28b3a6f9da2f0c2521969919f7633de2',
  singlePoleSwitch: 's:26:b6528c48f734256d4d2221ba4b340d0d',
  testSwitch: 's:26:237b34bfd6d3ecb578f2b90c76ae64ec',
  distributionCabinet: 's:26:77306852f2dee0c07155d8cd85d0aff3',
} as const
