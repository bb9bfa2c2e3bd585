/**
 * Collects coloured polygons and pieces of text in plain coordinates, for other code to turn into
 * a document. Boxes, lines, frames and discs all end up as areas through the one method that adds
 * them, so a reader of a drawing has to know only polygons and lettering. The methods return the
 * drawing itself, so calls can be chained.
 */
export type Point = [x: number, y: number];

/** Red, green and blue, from 0 to 255. */
export type Colour = readonly [number, number, number];

export const BLACK: Colour = [25, 28, 33];
export const WHITE: Colour = [255, 255, 255];

export interface Area {
  corners: readonly Point[];
  colour: Colour;
}

export interface Lettering {
  text: string;
  at: Point;
  /** Height of a capital letter. */
  size: number;
  colour: Colour;
}

/** A plan, a form or a view, of which any kind of document can be made. What comes later covers what was there. */
export class Drawing {
  readonly width: number;
  readonly height: number;
  readonly areas: Area[] = [];
  readonly texts: Lettering[] = [];

  constructor(width: number, height: number) {
    this.width = width;
    this.height = height;
  }

  area(colour: Colour, ...corners: Point[]): this {
    this.areas.push({ corners, colour });
    return this;
  }

  box(colour: Colour, x: number, y: number, width: number, height: number): this {
    return this.area(colour, [x, y], [x + width, y], [x + width, y + height], [x, y + height]);
  }

  /**
   * Each stretch becomes a rectangle of its own, with half the width on either side. From (0, 0)
   * to (10, 0) at width 2, across is 0 and down is 1, so the corners run from y = -1 to y = 1.
   * Fewer than two points add nothing.
   */
  line(colour: Colour, width: number, ...points: Point[]): this {
    for (const [index, [x, y]] of points.slice(1).entries()) {
      const [fromX, fromY] = points[index]!;
      // Two equal points have length 0, and the 1 keeps the division from giving NaN.
      const length = Math.hypot(x - fromX, y - fromY) || 1;
      const across = ((y - fromY) / length) * (width / 2);
      const down = ((x - fromX) / length) * (width / 2);
      this.area(
        colour,
        [fromX + across, fromY - down],
        [x + across, y - down],
        [x - across, y + down],
        [fromX - across, fromY + down],
      );
    }
    return this;
  }

  frame(colour: Colour, width: number, x: number, y: number, across: number, down: number): this {
    return this.line(colour, width, [x, y], [x + across, y], [x + across, y + down], [x, y + down], [x, y]);
  }

  disc(colour: Colour, x: number, y: number, radius: number): this {
    const corners = Array.from({ length: 24 }, (_, index): Point => {
      const angle = (index * Math.PI) / 12;
      return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
    });
    return this.area(colour, ...corners);
  }

  text(text: string, x: number, y: number, size = 10, colour = BLACK): this {
    this.texts.push({ text, at: [x, y], size, colour });
    return this;
  }
}
