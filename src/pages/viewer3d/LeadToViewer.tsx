import { useEffect } from 'react'

/** Models in space have a page of their own. */
export default function LeadToViewer() {
  useEffect(() => {
    const address = new URLSearchParams(location.search)
    const model = address.get('model') ?? address.get('drawing') ?? address.get('drawingId')
    for (const name of ['key', 'drawing', 'drawingId']) address.delete(name)
    if (model) address.set('model', model)
    location.replace(`/viewer.html?${address}`)
  }, [])
  return null
}
