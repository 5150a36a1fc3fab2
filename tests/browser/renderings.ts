declare global {
  interface Window {
    /** How often the page was rendered. */
    renderings: number
  }
}

/** Runs in the page before anything else: React tells its developer tools of every rendering. */
export function countRenderings(): void {
  self.renderings = 0
  const nothing = () => undefined
  Object.assign(self, {
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberRoot: () => self.renderings++,
      onPostCommitFiberRoot: nothing,
      onCommitFiberUnmount: nothing,
    },
  })
}
