import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import SettingsDialog from './SettingsDialog.tsx'

/** On a tablet the snaps have a button of their own. */
export default ({ dialog }: DialogContentProps) => <SettingsDialog dialog={dialog} pages={['snapping']} />
