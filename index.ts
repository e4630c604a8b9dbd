// First, since ids are made while the other modules load.
import "./src/platform/secureRandom";
import { registerRootComponent } from "expo";
import { App } from "./src/app/App";

registerRootComponent(App);
