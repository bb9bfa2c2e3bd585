/*
 * Holds the colours for each way the map can be drawn. A look may have colours for the land,
 * lettering for the names, or both, and drawTile leaves out what is absent. House numbers need
 * both.
 */
import type { LabelKind } from './labels.ts';

/**
 * In fields and wilds the position in the list is the kind of land. Their lengths are handed on
 * when the land is asked for, so a longer list means more kinds.
 */
export interface Colours {
  ground: string;
  /** What grows on the fields. */
  fields: string[];
  hedge: string;
  /** Woods, and other land that nobody tills. */
  wilds: string[];
  wood: string;
  park: string;
  tree: string;
  water: string;
  town: string;
  gardens: string;
  square: string;
  house: string;
  wall: string;
  platform: string;
  rails: string;
  sleepers: string;
  /**
   * For main streets and highways; side streets take the colour below.
   */
  roads: string;
  streets: string;
  /**
   * Drawn wider beneath all streets, and as the edge of the market place.
   */
  kerb: string;
}

/**
 * The colour for places also serves the house numbers.
 */
export interface Lettering {
  colours: Record<LabelKind, string>;
  /** Keeps names apart from what lies below them. */
  halo: string;
}

/** Without colours only names are drawn, on nothing. */
export interface Look {
  colours?: Colours;
  names?: Lettering;
}

/**
 * The satellite look has no names and the names look no colours, so the latter leaves its
 * background clear and can lie over another picture.
 */
export const looks: Record<string, Look> = {
  map: {
    colours: {
      ground: '#eff1e4',
      fields: ['#eff1e4', '#eaefdd', '#f2f1e3', '#e7edd9'],
      hedge: '#dde4cd',
      wilds: ['#d9e7cb', '#e9ead4'],
      wood: '#c9dfb9',
      park: '#d3e8c2',
      tree: '#cbe0b8',
      water: '#a9cfe6',
      town: '#ece9e3',
      gardens: '#e4ebd6',
      square: '#f7f2e8',
      house: '#d9cfc3',
      wall: '#bfb2a3',
      platform: '#c9c6cf',
      rails: '#7d8088',
      sleepers: '#e9e9ea',
      roads: '#fbe09a',
      streets: '#ffffff',
      kerb: '#b5aea3',
    },
    names: { colours: { place: '#4a4e57', water: '#2d6184', street: '#1f2328' }, halo: '#ffffff' },
  },
  satellite: {
    colours: {
      ground: '#6d7c4c',
      fields: ['#6d7c4c', '#76824f', '#7f8455', '#647446', '#86865b'],
      hedge: '#52623b',
      wilds: ['#46593a', '#76734d'],
      wood: '#3d5333',
      park: '#64793f',
      tree: '#3b5030',
      water: '#33505d',
      town: '#727a5c',
      gardens: '#63733f',
      square: '#aaa69b',
      house: '#9c7462',
      wall: '#5a4a3e',
      platform: '#a3a19b',
      rails: '#5d564f',
      sleepers: '#8b8378',
      roads: '#b0ada4',
      streets: '#a3a098',
      kerb: '#6a6d58',
    },
  },
  names: {
    names: { colours: { place: '#ffffff', water: '#d3ebf7', street: '#ffffff' }, halo: '#1c2420' },
  },
};
