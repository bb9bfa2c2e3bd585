/*
 * Tests taking a photo and picking a picture without a real camera or file dialog. A painted
 * canvas supplies the video stream, and a replaced showPicker hands over prepared files. The
 * results are decoded again and judged by type, size and colour, so the tests cover the pictures
 * themselves and not just the calls.
 */
import { camera } from 'platform/Camera';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

const labels = { title: 'Take photo', torch: 'Light', cancel: 'Cancel' };
/**
 * Finds the buttons by the labels that are passed to the camera, so the names must match those
 * above.
 */
const button = (name: string) => page.getByRole('button', { name });

/** Width, height and a pixel of the picture: "64 × 48 green". */
async function look(picture: Blob | undefined): Promise<string | undefined> {
  if (!picture) return undefined;
  const bitmap = await createImageBitmap(picture);
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  pen.drawImage(bitmap, 0, 0);
  const [red, green] = pen.getImageData(0, 0, 1, 1).data;
  // The media type comes first, as in "image/jpeg 64 × 48 green". The CSS colour green is 0, 128,
  // 0; the margin of 50 leaves room for what JPEG compression changes.
  return `${picture.type} ${bitmap.width} × ${bitmap.height} ${green! > red! + 50 ? 'green' : 'other'}`;
}

function paint(): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 48 });
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = 'green';
  pen.fillRect(0, 0, 64, 48);
  return canvas;
}

describe('a photo', () => {
  let track: MediaStreamTrack;

  beforeEach(() => {
    const canvas = paint();
    const stream = canvas.captureStream();
    track = stream.getVideoTracks()[0]!;
    // A canvas stream gives a new frame only when something is drawn, so the same green is painted
    // again and again. The timer ends itself once the track has ended.
    const timer = setInterval(() => {
      canvas.getContext('2d')!.fillRect(0, 0, 64, 48);
      if (track.readyState === 'ended') clearInterval(timer);
    }, 50);
    vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  });
  afterEach(() => vi.restoreAllMocks());

  test.each([
    { tapped: 'Take photo', seen: 'image/jpeg 64 × 48 green' },
    { tapped: 'Cancel', seen: undefined },
  ])('is what the camera sees, or none: $tapped', async ({ tapped, seen }) => {
    const taken = camera.takePicture(labels);
    await userEvent.click(button(tapped));
    // Either way the camera must be switched off and the dialog gone, or the device would go on
    // filming after a cancel.
    expect([await look(await taken), track.readyState, page.getByRole('dialog').elements()]).toEqual([
      seen,
      'ended',
      [],
    ]);
  });

  test('is not given up by the second tap of a finger on the button that opens the camera', async () => {
    const taken = camera.takePicture(labels);
    // Sent directly after the opening, without waiting, as the second half of a double tap would
    // land on whatever now lies under the finger. The later tap on Take photo must still find the
    // dialog open.
    button('Cancel')
      .element()
      .dispatchEvent(new PointerEvent('click', { pointerType: 'touch', bubbles: true }));
    await userEvent.click(button('Take photo'));
    expect(await look(await taken)).toBe('image/jpeg 64 × 48 green');
  });
});

describe('a picture of the album', () => {
  let files: File[];

  beforeAll(() => {
    vi.spyOn(HTMLInputElement.prototype, 'showPicker').mockImplementation(function (this: HTMLInputElement) {
      const chosen = new DataTransfer();
      for (const file of files) chosen.items.add(file);
      // The files are set before the event, because a listener reads them from the input. With no
      // files the event is cancel, as when the user closes the dialog.
      this.files = chosen.files;
      this.dispatchEvent(new Event(files.length ? 'change' : 'cancel'));
    });
    return () => vi.restoreAllMocks();
  });

  const pick = (...chosen: File[]) => {
    files = chosen;
    return camera.pickPicture();
  };

  test('is taken as it is, or made a JPEG, or none', async () => {
    const draw = (type: string) => new Promise<Blob>((resolve) => paint().toBlob((blob) => resolve(blob!), type));
    const jpeg = await draw('image/jpeg');
    // The last 20 bytes are missing, yet the picture must come back as the very same File: a JPEG
    // that lost its end is accepted and not encoded anew.
    const cut = new File([jpeg.slice(0, jpeg.size - 20)], 'a.jpg', { type: 'image/jpeg' });
    expect(await pick(cut)).toBe(cut);
    const png = new File([await draw('image/png')], 'a.png', { type: 'image/png' });
    expect(await look(await pick(png))).toBe('image/jpeg 64 × 48 green');
    // Picking nothing gives undefined, and the input must not stay in the page.
    expect([await pick(), document.querySelector('input')]).toEqual([undefined, null]);
  });

  test.each([
    { type: 'image/png', content: '?' },
    { type: 'image/jpeg', content: '?' },
    { type: 'image/jpeg', content: '' },
  ])('that can not be read is a failure: $type "$content"', async ({ type, content }) => {
    await expect(pick(new File([content], 'a', { type }))).rejects.toThrow();
  });
});

test('the device knows whether it has a camera, also when one is plugged in', async () => {
  const devices = vi.spyOn(navigator.mediaDevices, 'enumerateDevices');
  // Goes from a camera to none, so the second round shows that the value also falls back when a
  // camera is unplugged.
  for (const kind of ['videoinput', 'audioinput'] as const) {
    devices.mockResolvedValue([{ kind } as MediaDeviceInfo]);
    navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
    await expect.poll(() => camera.isPresent).toBe(kind === 'videoinput');
  }
  vi.restoreAllMocks();
});
