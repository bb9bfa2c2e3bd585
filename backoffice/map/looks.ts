import type { Rank } from './streetPlan.ts';

interface Colours {
  /** What grows in the fields, the most frequent first. */
  fields: string[];
  hedge: string;
  wood: string;
  water: string;
  town: string;
  house: string;
  wall: string;
  railway: string;
  streets: Record<Rank, string>;
  kerb: string;
}

/** What a map shows, and in which colours. */
export interface Look {
  colours?: Colours;
  text: string;
  halo: string;
}

export const looks: Record<string, Look> = {
  map: {
    colours: {
      fields: ['#eef1e2', '#e8eeda', '#f1f0e0', '#e4ebd5', '#d5e3c6'],
      hedge: '#dbe3cb',
      wood: '#c3d9b4',
      water: '#a5cbe3',
      town: '#ebe8e2',
      house: '#d8cfc4',
      wall: '#bdb1a3',
      railway: '#7d7f86',
      streets: { highway: '#f7d48a', main: '#fbe7b2', side: '#ffffff' },
      kerb: '#b9b2a6',
    },
    text: '#23262b',
    halo: '#ffffff',
  },
  satellite: {
    colours: {
      fields: ['#6f7f4d', '#7d8653', '#8f8a5c', '#5f7444', '#4d6339'],
      hedge: '#4b5b36',
      wood: '#36502f',
      water: '#2f4a57',
      town: '#77805f',
      house: '#9a6f5a',
      wall: '#5d4a3d',
      railway: '#8b8378',
      streets: { highway: '#a9a69c', main: '#a3a097', side: '#99968d' },
      kerb: '#6d6f5c',
    },
    text: '#ffffff',
    halo: '#1c2420',
  },
  names: { text: '#ffffff', halo: '#1c2420' },
};
