/**
 * All that this program changes in members of the block library that it keeps to itself: an update may rename or drop them.
 * `tablets.ts` is applied when the host asks for it.
 */
import './aria';
import './bubbles';
import './collapsed';
import './copied';
import './dragTargets';
import './focusLookup';
import './givingWay';
import './gesture';
import './keptKeyboard';
import './keyNames';
import './movedByKeys';
import './noteButtons';
import './pushedOut';
import './roomMade';
import './sounds';
import './swipedButton';
import './tails';
import './takenBack';
import './thrownAway';
import './toFront';
import './wordWidths';
