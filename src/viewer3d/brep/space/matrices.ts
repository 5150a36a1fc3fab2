export type Rows = readonly (readonly number[])[]

/** The product of two matrices, each a list of rows; false, and a line in the log, when they don't fit each other. */
export function mul(x: Rows | undefined, y: Rows | undefined): number[][] | false {
  const fault = !x ? 'mul has no x' : !x[0] ? 'mul has no x[]' : !y ? 'mul has no y' : undefined
  if (fault || !x || !y) {
    console.error(fault)
    return false
  }
  if (x[0].length !== y.length) {
    console.error('error mul xlen2 ylen1')
    return false
  }
  return x.map((row) => (y[0] ?? []).map((_, j) => row.reduce((sum, value, m) => sum + value * y[m][j], 0)))
}
