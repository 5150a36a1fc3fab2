/** Nominal diameters of the trade, in millimetres. */
export const nominalDiameters = [
  15, 20, 25, 32, 40, 50, 65, 75, 80, 100, 110, 125, 150, 160, 200, 250, 300, 350, 400, 450, 500, 600, 700, 800, 900,
  1000,
] as const
