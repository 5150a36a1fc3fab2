import { createContext } from 'react'

/** Whether a panel changes what stands in the drawing, so that each value is a step of its own. */
export const Editing = createContext(false)
