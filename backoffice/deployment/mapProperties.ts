/** The layers that the map offers, the first one shown at the start. */
export const mapProperties = {
  providerList: [
    {
      name: 'Map',
      provider: 'OpenStreetMap',
      overlay: false,
      cache: true,
      options: { attribution: 'Tarnbridge Survey' },
    },
    { name: 'Satellite', provider: 'MapQuest.Satellite', overlay: false, cache: false },
    { name: 'Street names', provider: 'MapQuest.Hybrid', overlay: true, cache: false },
  ],
};
