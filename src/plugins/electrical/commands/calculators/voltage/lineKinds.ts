/** Resistances and reactances as handbooks have them, to be checked against the cables that are really laid. */

export interface CableDataRow {
  /** Material of the conductor. */
  elecversion: string
  /** Square millimetres. */
  sectionarea: number
  /** Ohms per kilometre, as the next one. */
  elecresis: number
  /**
   * A reactance, despite the name: the formulas multiply it by sin φ without any conversion.
   */
  induc: number
  /** How wires of a three-phase line are laid. */
  wirelineType?: string
}

/**
 * One choice of line with its table. The single values come from the first row, so they agree with
 * the first version and the first section, which are chosen at the start.
 */
export interface LineKind {
  elcLineVersions: string[]
  sectionalArea: number[]
  /** What is known when the kind is chosen. */
  elecResistance: number
  inductance: number
  relatedData: readonly CableDataRow[]
  /** Kilovolts. */
  computedVoltage: number
}

type Values = readonly (readonly [section: number, resistance: number, reactance: number])[]
/**
 * Without a laying the key is left out altogether, not set to undefined.
 */
const rows = (elecversion: string, values: Values, wirelineType?: string): CableDataRow[] =>
  values.map(([sectionarea, elecresis, induc]) => ({
    ...{ elecversion, sectionarea, elecresis, induc },
    ...(wirelineType && { wirelineType }),
  }))

export const ONEKV_CROSSLINKED_POLYETHYLENE_INSULATEDDATA: readonly CableDataRow[] = rows('铜', [
  [16, 1.359, 0.164],
  [25, 0.87, 0.159],
  [35, 0.622, 0.156],
  [50, 0.435, 0.154],
  [70, 0.31, 0.147],
  [95, 0.229, 0.144],
  [120, 0.181, 0.142],
  [150, 0.145, 0.141],
  [185, 0.118, 0.14],
  [240, 0.091, 0.138],
  [300, 0.08, 0.138],
  [400, 0.065, 0.135],
  [500, 0.056, 0.137],
  [630, 0.049, 0.136],
])

const pvcCable = rows('铜', [
  [2.5, 7.981, 0.1],
  [4, 4.988, 0.093],
  [6, 3.325, 0.093],
  [10, 2.035, 0.087],
  [16, 1.272, 0.082],
  [25, 0.814, 0.075],
  [35, 0.581, 0.072],
  [50, 0.407, 0.072],
  [70, 0.291, 0.069],
  [95, 0.214, 0.069],
  [120, 0.169, 0.07],
  [150, 0.136, 0.07],
  [185, 0.11, 0.07],
  [240, 0.085, 0.07],
])

/** With the reactance of wires in the open, and in a conduit. */
const wires: readonly (readonly [number, number, number, number])[] = [
  [1.5, 13.933, 0.368, 0.138],
  [2.5, 8.36, 0.353, 0.127],
  [4, 5.172, 0.338, 0.119],
  [6, 3.467, 0.325, 0.112],
  [10, 2.04, 0.306, 0.108],
  [16, 1.248, 0.29, 0.102],
  [25, 0.805, 0.277, 0.099],
  [35, 0.579, 0.266, 0.095],
  [50, 0.398, 0.251, 0.091],
  [70, 0.291, 0.242, 0.088],
  [95, 0.217, 0.231, 0.089],
  [120, 0.171, 0.223, 0.083],
  [150, 0.137, 0.216, 0.082],
  [185, 0.112, 0.209, 0.082],
  [240, 0.086, 0.2, 0.08],
]
/**
 * The order counts: the first place takes the reactance in a conduit, the second that in the open.
 * For 16 mm² these are 0.102 and 0.29, and swapping the names would swap them.
 */
export const wireLayings = ['穿管', '明敷']
const threePhaseWire = wireLayings.flatMap((laying, i) =>
  rows(
    '铜',
    wires.map(([section, resistance, open, inConduit]) => [section, resistance, i ? open : inConduit]),
    laying,
  ),
)

/**
 * Each section occurs once for either metal, so a row is found only by version and section
 * together: 25 mm² has 0.87 in the first and 1.426 in the second.
 */
const tenKilovolts = [
  ...rows('铜', [
    [25, 0.87, 0.12],
    [35, 0.622, 0.113],
    [50, 0.435, 0.107],
    [70, 0.31, 0.101],
    [95, 0.229, 0.096],
    [120, 0.181, 0.095],
    [150, 0.145, 0.093],
    [185, 0.118, 0.09],
    [240, 0.091, 0.087],
  ]),
  ...rows('铝', [
    [25, 1.426, 0.12],
    [35, 1.019, 0.113],
    [50, 0.713, 0.107],
    [70, 0.51, 0.101],
    [95, 0.376, 0.096],
    [120, 0.297, 0.095],
    [150, 0.238, 0.093],
    [185, 0.192, 0.09],
    [240, 0.148, 0.087],
  ]),
]

/**
 * A Set keeps the order of first appearance, so the order of the rows is the order of the choices,
 * without repeats. The list must not be empty, since its first row is read.
 */
const kindOf = (relatedData: readonly CableDataRow[], computedVoltage: number): LineKind => ({
  elcLineVersions: [...new Set(relatedData.map(({ elecversion }) => elecversion))],
  sectionalArea: [...new Set(relatedData.map(({ sectionarea }) => sectionarea))],
  elecResistance: relatedData[0].elecresis,
  inductance: relatedData[0].induc,
  ...{ relatedData, computedVoltage },
})

/**
 * Also the test for whether laying matters when a row is looked up.
 */
export const WIRES_380V = '380V三相导线'
/**
 * Matched by position with calculatePanelData, so both lists must change together. A name that
 * isn't found is treated as the first kind.
 */
export const elcLineNames = ['1kV交联聚乙烯绝缘电缆', '1kV聚氯乙烯绝缘电缆', WIRES_380V, '10kV交联聚乙烯绝缘电缆']
/**
 * The formulas use these voltages, not those in the names. 10 kW over 0.1 km on the first cable at
 * cos φ 0.8 loses (1.359 + 0.164 × 0.75) / (10 × 0.38²), or 1.026 per cent.
 */
export const calculatePanelData: readonly LineKind[] = [
  kindOf(ONEKV_CROSSLINKED_POLYETHYLENE_INSULATEDDATA, 0.38),
  kindOf(pvcCable, 0.38),
  kindOf(threePhaseWire, 0.38),
  kindOf(tenKilovolts, 10),
]
