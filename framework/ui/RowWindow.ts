import {
  defaultRangeExtractor,
  elementScroll,
  measureElement,
  observeElementOffset,
  observeElementRect,
  type Range,
  type Rect,
  Virtualizer,
  type VirtualizerOptions,
} from '@tanstack/virtual-core';

type Key = string | number;
type Options = VirtualizerOptions<HTMLElement, HTMLElement, Key>;

/** What the entries of a long list are, and how each becomes an element. */
export interface RowRenderer<Entry> {
  /** Tells an entry from all others. */
  keyOf(entry: Entry): Key;
  make(entry: Entry): HTMLElement;
  /** Brings an element up to date, a new one too. */
  update(element: HTMLElement, entry: Entry): void;
  /** The height to reckon with until the entry is drawn. */
  estimate(entry: Entry): number;
  /** Whether the entry stays at the top of the view until the next one that does. */
  isPinned(entry: Entry): boolean;
}

/** How many entries are drawn beyond each edge of the view. */
const SPARE = 5;

/** Draws, of many entries of different heights, those that can be seen in a scrolling element. */
export class RowWindow<Entry> {
  readonly #scroller: HTMLElement;
  /** As high as all entries together; holds the elements of those drawn, in their order. */
  readonly #body: HTMLElement;
  readonly #renderer: RowRenderer<Entry>;
  readonly #virtualizer: Virtualizer<HTMLElement, HTMLElement, Key>;
  readonly #release: () => void;
  #entries: readonly Entry[] = [];
  #elements = new Map<Key, HTMLElement>();
  #tellSize: (size: Rect) => void = () => {};
  #unwatchSize: (() => void) | undefined;
  /** The scroller has a size: neither it nor anything around it is hidden. */
  #isShown = false;
  #isDrawing = false;
  #isDrawDue = false;
  #isOutdated = false;
  #scrollWhenShown: (() => void) | undefined;

  constructor(scroller: HTMLElement, body: HTMLElement, renderer: RowRenderer<Entry>) {
    this.#scroller = scroller;
    this.#body = body;
    this.#renderer = renderer;
    this.#virtualizer = new Virtualizer(this.#optionsFor([]));
    this.#release = this.#virtualizer._didMount();
    this.#virtualizer._willUpdate();
  }

  /** What can be seen stays where it is when entries come and go above it, except at the very top. */
  set entries(entries: readonly Entry[]) {
    this.#entries = entries;
    this.#body.ariaRowCount = String(entries.length);
    this.#virtualizer.setOptions(this.#optionsFor(entries));
    this.update();
    this.#virtualizer._willUpdate();
  }

  /** Brings what is drawn up to date: one entry, or all. */
  update(entry?: Entry): void {
    if (entry) {
      const element = this.elementOf(entry);
      if (element) this.#renderer.update(element, entry);
      return;
    }
    this.#isOutdated = true;
    this.#draw();
  }

  /** The element of an entry while it is drawn. */
  elementOf(entry: Entry): HTMLElement | undefined {
    return this.#elements.get(this.#renderer.keyOf(entry));
  }

  entryOf(element: HTMLElement): Entry | undefined {
    return this.#entries[Number(element.dataset.index)];
  }

  /** Scrolls until the entry stands at the top, or only until it can be seen, and draws what is there. */
  scrollTo(entry: Entry, { margin = 0, onlyIntoView = false } = {}): void {
    const index = this.#entries.indexOf(entry);
    if (index < 0) return;
    if (!this.#isShown) this.#draw();
    if (!this.#isShown) {
      this.#scrollWhenShown = () => this.scrollTo(entry, { margin, onlyIntoView });
      return;
    }
    this.#virtualizer.options.scrollPaddingStart = margin;
    // What stands over the entries stays in view, and takes its height from them.
    this.#virtualizer.options.scrollPaddingEnd = this.#body.offsetTop;
    // What is drawn at the new position has its real height only then, which may move the entry once more.
    for (let pass = 0; pass < 2; pass++) {
      this.#virtualizer.scrollToIndex(index, { align: onlyIntoView ? 'auto' : 'start' });
      // The browser would tell of the position with the next frame.
      this.#scroller.dispatchEvent(new Event('scroll'));
    }
  }

  scrollToTop(): void {
    this.#scrollWhenShown = undefined;
    this.#virtualizer.cancelScroll();
    this.#virtualizer.scrollOffset = 0;
    this.#scrollBack();
  }

  /** To be called when the scroller comes back on the screen: it may have forgotten where it was. */
  resume(): void {
    this.#scrollBack();
    this.#draw();
  }

  destroy(): void {
    this.#release();
  }

  #optionsFor(entries: readonly Entry[]): Options {
    const renderer = this.#renderer;
    return {
      count: entries.length,
      getItemKey: (index) => renderer.keyOf(entries[index]!),
      estimateSize: (index) => renderer.estimate(entries[index]!),
      getScrollElement: () => this.#scroller,
      scrollToFn: elementScroll,
      // The virtualizer asks once more 150 ms after the last scrolling. A scroller that is hidden then, or hasn't been
      // scrolled back yet, doesn't know where it was.
      observeElementOffset: (virtualizer, tell) =>
        observeElementOffset(virtualizer, (offset, isScrolling) => {
          const isKnown = this.#isShown && this.#scroller.clientHeight;
          tell(isKnown ? offset : (virtualizer.scrollOffset ?? 0), isScrolling);
        }),
      observeElementRect: (_, tell) => {
        this.#tellSize = tell;
        this.#watchSize();
        return () => this.#unwatchSize?.();
      },
      // A hidden element measures 0 and keeps the height it had.
      measureElement: (element, entry, virtualizer) =>
        measureElement(element, entry, virtualizer) ||
        virtualizer.measurementsCache[Number(element.dataset.index)]!.size,
      rangeExtractor: (range) => this.#withPinned(range),
      overscan: SPARE,
      scrollPaddingStart: this.#virtualizer?.options.scrollPaddingStart,
      scrollPaddingEnd: this.#virtualizer?.options.scrollPaddingEnd,
      anchorTo: this.#virtualizer?.scrollOffset ? 'end' : 'start',
      // No position counts as the end that would be followed.
      scrollEndThreshold: -1,
      onChange: () => this.#draw(),
    };
  }

  /** A hidden scroller can't be scrolled: that is done once it has a size, the one that it had before included. */
  #scrollBack(): void {
    this.#scroller.scrollTop = this.#virtualizer.scrollOffset ?? 0;
    if (!this.#scroller.clientHeight) this.#watchSize();
  }

  /** Tells the present size, and from then on each other one. */
  #watchSize(): void {
    this.#unwatchSize?.();
    this.#unwatchSize = observeElementRect(this.#virtualizer, (size) => this.#resized(size)) ?? undefined;
  }

  #resized(size: Rect): void {
    const appears = size.height > 0 && !this.#isShown;
    this.#isShown = size.height > 0;
    if (this.#isShown) this.#tellSize(size);
    if (!appears) return;
    this.resume();
    this.#scrollWhenShown?.();
    this.#scrollWhenShown = undefined;
  }

  #pinnedAt(top: number): number {
    let index = top;
    while (index >= 0 && !this.#renderer.isPinned(this.#entries[index]!)) index--;
    return index;
  }

  #withPinned(range: Range): number[] {
    const pinned = this.#pinnedAt(range.startIndex);
    const indexes = defaultRangeExtractor(range);
    return pinned >= 0 && pinned < indexes[0]! ? [pinned, ...indexes] : indexes;
  }

  /** Draws until nothing moves any more: what is drawn is measured, and its size may bring others into view. */
  #draw(): void {
    this.#isDrawDue = true;
    if (this.#isDrawing) return;
    this.#isDrawing = true;
    try {
      while (this.#isDrawDue) {
        this.#isDrawDue = false;
        this.#drawOnce();
      }
    } finally {
      this.#isDrawing = false;
    }
  }

  #drawOnce(): void {
    const virtualizer = this.#virtualizer;
    this.#body.style.height = `${virtualizer.getTotalSize()}px`;
    if (!this.#isShown) {
      const { clientWidth: width, clientHeight: height } = this.#scroller;
      if (height) this.#resized({ width, height });
    }
    const items = virtualizer.getVirtualItems();
    const pinned = this.#pinnedAt(virtualizer.range?.startIndex ?? -1);
    const elements = new Map<Key, HTMLElement>();
    for (const { key, index, start } of items) {
      const entry = this.#entries[index]!;
      const element = this.#elements.get(key) ?? this.#renderer.make(entry);
      const isNew = !element.parentElement;
      element.dataset.index = String(index);
      element.ariaRowIndex = String(index + 1);
      element.style.top = `${start}px`;
      element.classList.toggle('ui-pinned', index === pinned);
      if (isNew || this.#isOutdated) this.#renderer.update(element, entry);
      elements.set(key, element);
    }
    this.#isOutdated = false;
    this.#arrange(elements);
    // The virtualizer forgets what isn't in the document. That is measured once it is back.
    for (const [key, element] of elements) {
      if (!virtualizer.elementsCache.has(key)) virtualizer.measureElement(element);
    }
  }

  /** Makes the body hold these elements in their order, and no others. */
  #arrange(elements: Map<Key, HTMLElement>): void {
    for (const [key, element] of this.#elements) {
      if (!elements.has(key)) element.remove();
    }
    this.#elements = elements;
    let next = this.#body.firstChild;
    for (const element of elements.values()) {
      if (element === next) next = element.nextSibling;
      else this.#body.insertBefore(element, next);
    }
    this.#virtualizer.measureElement(null);
  }
}
