import { feature } from '#common/feature.ts'
import { keepSettings } from './userSettings.ts'

export default feature({
  init: keepSettings,
  mount(editor) {
    // Switches and bars have shown the defaults until now.
    editor.systemSetting.updateLocalStorage()
  },
})
