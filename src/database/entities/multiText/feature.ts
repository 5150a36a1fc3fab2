import { feature } from '#common/feature.ts'
import { DbMultiText } from './multiText.ts'

export default feature({ classes: [DbMultiText] })
