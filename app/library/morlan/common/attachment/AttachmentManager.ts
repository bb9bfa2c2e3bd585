/** The files that belong to orders. */
export const AttachmentManager = {
  /** Are all these files on the device? */
  isListAllDownloaded(attachments: { Downloaded?: boolean } | readonly { Downloaded?: boolean }[]): boolean {
    return [attachments].flat().every(({ Downloaded }) => Downloaded === true);
  },

  /** Removes the order's files, on request not those that wait for their upload. The device holds none. */
  removeAttachmentsOfOrder(_orderNumber: string, _keepsUploadFiles: boolean): void {},
};
