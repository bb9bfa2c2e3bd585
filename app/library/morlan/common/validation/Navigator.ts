/** Knows at which item of each repeating group the rules are. */
export const Navigator = {
  /** Puts those items into a path. Where no group is being walked through, it stays as it is. */
  addIndexToPath: (_recordName: string, path: string): string => path,
};
