/** The script by which the map provider adds layers to clients. It finds the one function there that it calls. */
export const mapComponent = `
var attribution = 'Tarnbridge Survey';
registerMapLayers({
  map: { url: '/map/map/{z}/{x}/{y}.png', options: { attribution: attribution, maxZoom: 18 } },
  satellite: { url: '/map/satellite/{z}/{x}/{y}.png', options: { attribution: attribution, maxZoom: 18 } },
  hybrid: { url: '/map/names/{z}/{x}/{y}.png', options: { maxZoom: 18 } }
});
`;
