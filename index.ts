// Keep this import first: other modules create ids while they load, and ids need secure random
// numbers.
import "./src/platform/secureRandom";
import { registerRootComponent } from "expo";
import { App } from "./src/app/App";

registerRootComponent(App);
