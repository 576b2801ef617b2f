// Runs once before the journeys: builds the page where something changed.
import { construit } from '../../outils/construit';

export default construit;
