/** What labels of wires are usually made of. To be checked by whoever plans with them; everybody keeps his own lists. */

export const wireTypes = ['BV', 'BVR', 'BYJ', 'YJV', 'YJY', 'KVV', 'RVS', 'RVV', 'RVVP', 'HYV', 'UTP', 'SYWV']
export const wireSpecs = [
  ...['2x1.5', '2x2.5', '3x1.5', '3x2.5', '3x4', '3x6', '5x4', '5x6', '5x10', '5x16', '4x25+1x16', '4x35+1x16'],
]
export const cableSpecs = ['1(2x0.5)', '2(2x0.5)', '1(4x0.5)', '2(4x0.5)', '1(4x2x0.5)', '1(2x1.0)', '1(75-5)']
/** Steel pipe, rigid plastic, thin steel, trunking, tray. */
export const wiringModes = ['SC', 'PC', 'JDG', 'KBG', 'MR', 'CT']
export const conduitDiameters = ['15', '20', '25', '32', '40', '50', '70', '80', '100']
/** In a wall, a ceiling, a floor, a beam, a column; "S" on its surface. */
export const layPositions = ['WC', 'CC', 'FC', 'BC', 'CLC', 'WS', 'CE', 'SCE']
