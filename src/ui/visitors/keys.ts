/**
 * Keys that tie the calls in visitorManager.ts to the registered dialogs.
 */
export const REGISTER = 'visitor-register-dialog'
export const NAME_TAKEN = 'visitor-name-duplication-dialog'
