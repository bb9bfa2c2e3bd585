/**
 * Settings name addresses on the client's own origin without it. Joined as text: `URL` encodes the braces in those of
 * tiles.
 */
export const fullAddress = (address: string): string => (address.startsWith('/') ? location.origin + address : address);
