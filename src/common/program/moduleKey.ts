/** The disciplines; projects, stored settings and layer standards hold the numbers. */
export enum moduleKey {
  ARCH = 1,
  MECHANICAL = 2,
  ELECTRIC = 3,
  HVAC = 4,
  WSD = 5,
  STRUCTURE = 7,
}
