/** Runs when the page was zoomed, or moved to a screen of another scaling: its pixels are others, also in the same size. */
export function followPixelRatio(page: Window, changed: () => void): () => void {
  let query: MediaQueryList
  const follow = () => {
    query = page.matchMedia(`(resolution: ${page.devicePixelRatio}dppx)`)
    query.addEventListener('change', onChange, { once: true })
  }
  const onChange = () => {
    follow()
    changed()
  }
  follow()
  return () => query.removeEventListener('change', onChange)
}
