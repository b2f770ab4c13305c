export { PassengerSavedPlacesScreen as default } from '../../account/saved_places_screen';
