/** Sides are named from A to D around an object; in the middle there is none between B and D. */
export interface SideAlignment {
  isMid: boolean
  AC_Switch: 'A' | 'C' | ''
  BD_Switch: 'B' | 'D' | ''
}

/** What one press of the button between side and middle makes of the choice. */
export const switchMiddle = ({ isMid, AC_Switch, BD_Switch }: SideAlignment): SideAlignment =>
  isMid
    ? { isMid: false, AC_Switch: AC_Switch || 'A', BD_Switch: BD_Switch || 'D' }
    : { isMid: true, AC_Switch, BD_Switch: '' }
