/** Signs that keyboards lack, in the order of the list. Those of tolerance frames are letters of a font of their own. */
export interface TextSymbol {
  text: string
  font?: string
}

const signs = '°±∅≤≥≠≈×÷√∠⊥∥△□○◇→←↑↓²³½¼¾℃㎡㎥㎜ΔΦΩαβμπ№'
const toleranceSigns = 'abcdefghijklmnprtu'

export const TEXT_EDITOR_SYMBOLS: readonly TextSymbol[] = [
  ...[...signs].map((text) => ({ text })),
  ...[...toleranceSigns].map((text) => ({ text, font: 'gdt' })),
]
