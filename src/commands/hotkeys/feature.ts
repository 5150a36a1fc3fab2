/*
 * Gives each editor its own HotKeySuggestions from premount until its unMounted event, which
 * destroys them.
 */
import { feature } from '#common/feature.ts'
import { HotKeySuggestions } from './suggestions.ts'

export default feature({
  premount(editor) {
    const suggestions = new HotKeySuggestions(editor)
    editor.events.unMounted.onceEventListener(() => suggestions.destroy())
  },
})
