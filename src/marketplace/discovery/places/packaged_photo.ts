/** The public address of the one market photograph that the app carries, and so never fetches. */
export const PACKAGED_PHOTO_URL = 'https://media.orva.example/venues/tondari-market.jpg';
