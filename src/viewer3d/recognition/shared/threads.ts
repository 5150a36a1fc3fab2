/**
 * Maps the designation of a pipe thread to the outer and inner diameter of its hole. `hole` merely
 * names the two numbers, the larger outer one first: 'G1/2' gives 20.955 and 19. Keys must match
 * exactly, and an unlisted size gives undefined.
 */
const hole = (outerDiameter: number, innerDiameter: number) => ({ outerDiameter, innerDiameter })

/** Holes for pipe threads, in millimetres. */
export const GB_STRAIGHT_HOLE: Readonly<Record<string, ReturnType<typeof hole>>> = {
  'G1/16': hole(7.723, 6.6),
  'G1/8': hole(9.728, 8.8),
  'G1/4': hole(13.157, 11.8),
  'G3/8': hole(16.662, 15.25),
  'G1/2': hole(20.955, 19),
  'G5/8': hole(22.911, 21),
  'G3/4': hole(26.441, 24.5),
  'G7/8': hole(30.201, 28.25),
  G1: hole(33.249, 30.75),
  'G1-1/8': hole(37.897, 35.3),
  'G1-1/4': hole(41.91, 39.25),
  'G1-1/2': hole(47.803, 45.25),
  'G1-3/4': hole(53.746, 51.1),
  G2: hole(59.62, 57),
  'G2-1/4': hole(65.71, 63.1),
  'G2-1/2': hole(75.19, 72.6),
  'G2-3/4': hole(81.534, 78.9),
  G3: hole(87.884, 85.3),
  'G3-1/2': hole(100.33, 97.7),
  G4: hole(113.03, 110.4),
  'G4-1/2': hole(125.73, 123),
  G5: hole(138.43, 136),
  'G5-1/2': hole(151.13, 148.5),
  G6: hole(163.83, 161.5),
}
