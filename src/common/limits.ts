/** Limits that several parts of the program share. */

/** Above this many selected entities no grips are shown. */
export const MAX_GRIP_POINT_SIZE = 500
/** An ordinary selection; above it a commit counts as a large one. */
export const NORMAL_MAX_SELECT_ENTITY_NUM = 5000
export const MAX_SELECT_ENTITY_NUM_FOR_BATCH = 50_000
/** The largest selection that a command takes, unless it says otherwise. */
export const MAX_SELECT_ENTITY_NUM = MAX_SELECT_ENTITY_NUM_FOR_BATCH
export const MAX_PREVIEW_ENTITY_NUM = 5000
/** How long the drawing server may take for an ordinary batch, in milliseconds. */
export const MIDDLE_AWAIT_TIME = 60_000
/** Identifiers in one request for images or symbols. */
export const FETCH_SLICE_SIZE = 50
export const PROJECT_SLICE_SIZE = 10
/** Patches of one undo step from which the loading indicator is shown. */
export const LARGE_REPLAY_SIZE = 20_000
export const OFFLINE_DRAWING_STORAGE_KEY = 'offline-drawing:'
/** Largest body that the drawing server takes: 50,000 new lines have 15 MB. */
export const MAX_BATCH_BYTES = 24 * 1024 * 1024
/** Objects that one step may change, with what blocks hold: five times as many as anybody can select. */
export const MAX_STEP_CHANGES = 250_000
/** Signs that come to the server in the parts of one step: 50,000 objects of disciplines have 220 million. */
export const MAX_STEP_SIGNS = 250_000_000
