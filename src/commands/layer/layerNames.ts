import type { DbLayer } from '#database/core/tables/layer.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'

/** The layers of a typed list, or nothing when one of the names is unknown. */
export function layersNamed(layers: readonly DbLayer[], text: string): DbLayer[] | undefined {
  const find = (name: string) => layers.find((layer) => layer.name.toLowerCase() === name.trim().toLowerCase())
  // A name may have a comma in it.
  const whole = find(text)
  const found = whole ? [whole] : text.split(',').flatMap((name) => find(name) ?? [])
  return whole || found.length === text.split(',').length ? found : undefined
}

/** What was typed, as layers; "?" lists those that there are. */
export function readLayers(jig: BaseJig, layers: readonly DbLayer[]): DbLayer[] | undefined {
  const text = jig.values.typed?.text.trim() ?? ''
  const found = layersNamed(layers, text)
  if (text === '?') jig.addHistroy(layers.map(({ name }) => name).join(', '))
  else if (!found) jig.setHint(jig.text('tips.layer.unknown'))
  return found
}
