/*
 * Turns a layer name from the map settings into an address template and Leaflet options. The table
 * holds only paths and options, while the server's address comes from `settings.tileServers`.
 * `sourceOf` lays a variant over its provider's usual tiles: a path replaces the usual one whole,
 * options are merged key by key. Names in braces stay in the result until `tileAddress` fills them
 * in for a tile.
 */
import { settings } from 'data/settings';
import type { TileLayerOptions } from 'leaflet';
import { fullAddress } from './fullAddress';
import type { TileSource } from './MapComponent';

/**
 * What a variant leaves out comes from its provider, so an empty one like `Mapnik` shows the usual
 * tiles.
 */
interface Tiles {
  /** Follows the address of the server. Options stand in it by their names. */
  path?: string;
  /**
   * `variant` isn't an option of Leaflet: it is here to fill `{variant}` in the path.
   */
  options?: TileLayerOptions & { variant?: string };
  /** The deployment names its server by provider and variant. */
  hasOwnServer?: boolean;
}

interface Provider extends Tiles {
  /** What differs from the provider's usual tiles. */
  variants?: Record<string, Tiles>;
}

const OPEN_STREET_MAP = '© OpenStreetMap contributors';
const ESRI = 'Tiles © Esri';
const WEATHER = 'Weather © OpenWeatherMap';

const weather = (picture: string): Tiles => ({ path: `/map/${picture}/{z}/{x}/{y}.png` });

/**
 * The values for `devID` and `app_id` have to come with the options of the settings' entry.
 * Without them `tileSource` fails before a tile is fetched.
 */
const nokia = (look: string): Tiles => ({
  path: `/maptiler/v2/maptile/newest/${look}/{z}/{x}/{y}/256/png8?token={devID}&app_id={appID}`,
});

/** Of an attribution, the first part is what the provider asks for, the rest are its own sources. */
const esri = (variant: string, sources: string, zooms: TileLayerOptions = {}): Tiles => ({
  options: { variant, attribution: [ESRI, sources].filter(Boolean).join(', '), ...zooms },
});

/**
 * A `maxZoom` tells where the provider's tiles end, not the map: `tileSource` makes it
 * `maxNativeZoom`, so `DeLorme` shows its tiles of zoom 11 enlarged from 12 on.
 */
const PROVIDERS: Record<string, Provider> = {
  OpenStreetMap: {
    path: '/{z}/{x}/{y}.png',
    options: { attribution: OPEN_STREET_MAP },
    variants: {
      Mapnik: {},
      BlackAndWhite: { path: '/tiles/bw-mapnik/{z}/{x}/{y}.png', hasOwnServer: true },
      DE: { path: '/tiles/osmde/{z}/{x}/{y}.png', hasOwnServer: true },
    },
  },
  OpenCycleMap: {
    path: '/cycle/{z}/{x}/{y}.png',
    options: { attribution: `© OpenCycleMap, ${OPEN_STREET_MAP}` },
  },
  MapQuestOpen: {
    path: '/tiles/1.0.0/map/{z}/{x}/{y}.jpeg',
    options: { subdomains: '1234', attribution: `Tiles courtesy of MapQuest, ${OPEN_STREET_MAP}` },
    variants: {
      OSM: {},
      Aerial: {
        path: '/tiles/1.0.0/sat/{z}/{x}/{y}.jpg',
        options: { attribution: 'Portions courtesy of NASA/JPL-Caltech and the U.S. Department of Agriculture' },
      },
    },
  },
  Esri: {
    path: '/ArcGIS/rest/services/{variant}/MapServer/tile/{z}/{y}/{x}',
    options: { variant: 'World_Street_Map', attribution: ESRI },
    variants: {
      WorldStreetMap: esri('World_Street_Map', 'HERE, Garmin, USGS, NRCan'),
      DeLorme: esri('Specialty/DeLorme_World_Base_Map', 'DeLorme', { minZoom: 1, maxZoom: 11 }),
      WorldTopoMap: esri('World_Topo_Map', 'HERE, Garmin, USGS, FAO, NPS, GEBCO'),
      WorldImagery: esri('World_Imagery', 'Maxar, Earthstar Geographics'),
      WorldTerrain: esri('World_Terrain_Base', 'USGS, NPS', { maxZoom: 13 }),
      WorldShadedRelief: esri('World_Shaded_Relief', '', { maxZoom: 13 }),
      WorldPhysical: esri('World_Physical_Map', 'U.S. National Park Service', { maxZoom: 8 }),
      OceanBasemap: esri('Ocean_Basemap', 'GEBCO, NOAA, National Geographic', { maxZoom: 13 }),
      NatGeoWorldMap: esri('NatGeo_World_Map', 'National Geographic, USGS, NASA, ESA', { maxZoom: 16 }),
      WorldGrayCanvas: esri('Canvas/World_Light_Gray_Base', 'HERE, Garmin', { maxZoom: 16 }),
    },
  },
  OpenWeatherMap: {
    options: { opacity: 0.5, attribution: WEATHER },
    variants: {
      Clouds: weather('clouds'),
      CloudsClassic: weather('clouds_cls'),
      Precipitation: weather('precipitation'),
      PrecipitationClassic: weather('precipitation_cls'),
      Rain: weather('rain'),
      RainClassic: weather('rain_cls'),
      Pressure: weather('pressure'),
      PressureContour: weather('pressure_cntr'),
      Wind: weather('wind'),
      Temperature: weather('temp'),
      Snow: weather('snow'),
    },
  },
  Nokia: {
    options: { subdomains: '1234', attribution: 'Map © Nokia' },
    variants: {
      normalDay: nokia('normal.day'),
      normalGreyDay: nokia('normal.day.grey'),
      satelliteNoLabelsDay: nokia('satellite.day'),
      satelliteYesLabelsDay: nokia('hybrid.day'),
      terrainDay: nokia('terrain.day'),
    },
  },
};

/** Where the tiles are that map settings name by provider and variant, as in `Esri.WorldImagery`. */
export function sourceOf(name: string): TileSource {
  const [provider = '', variant] = name.split('.');
  const usual = PROVIDERS[provider];
  // Stays undefined for a bare provider name, and for a provider without variants:
  // `OpenCycleMap.Other` gives the usual tiles instead of failing.
  const variants = variant ? usual?.variants : undefined;
  const own = variants?.[variant!];
  if (variants && !own) throw new Error(`No such name in provider (${variant})`);
  // `OpenStreetMap.DE` is looked up under its whole name, `Esri.WorldImagery` under `Esri`. A
  // variant with its own server doesn't fall back to the provider's.
  const server = settings.tileServers[own?.hasOwnServer ? `${provider}.${variant}` : provider];
  const path = own?.path ?? usual?.path;
  // Also reached by a known provider for which the deployment names no server, and by
  // `OpenWeatherMap` alone, as only its variants have paths.
  if (!server || !path) throw new Error(`No such provider (${provider})`);
  // The variant's options win: `MapQuestOpen.Aerial` has its own attribution but keeps the
  // subdomains `1234`. Merging into a new object leaves the table unchanged.
  return { url: fullAddress(server) + path, options: { ...usual?.options, ...own?.options } };
}
