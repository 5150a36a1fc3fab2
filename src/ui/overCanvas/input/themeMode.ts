/** Red, green and blue of "#rrggbb" or of "rgb(…)". */
function channels(color: string): number[] {
  const hex = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i.exec(color)
  if (hex) return hex.slice(1).map((text) => Number.parseInt(text, 16))
  const numbers = color.startsWith('rgb') ? (color.match(/\d+/g) ?? []).map(Number) : []
  if (numbers.length < 3) throw new Error('Unsupported color format')
  return numbers
}

export function isLightColor(color: string): boolean {
  const [red, green, blue] = channels(color)
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 127.5
}

/** Gives an element the light or dark look that suits the background. */
export function setThemeMode(element: HTMLElement, color: string): void {
  try {
    const mode = isLightColor(color) ? 'light' : 'dark'
    element.style.setProperty('--background-theme-mode', mode)
    element.classList.remove('light', 'dark')
    element.classList.add(mode)
  } catch (error) {
    console.error('Failed to set theme mode:', error)
  }
}
