/**
 * The files in this folder declare the part of `expo-modules-core` that our modules use, so that
 * they can be compiled without it.
 */

package expo.modules.kotlin.modules

import android.app.Activity
import expo.modules.kotlin.AppContext
import expo.modules.kotlin.Promise
import expo.modules.kotlin.events.OnActivityResultPayload

abstract class Module {
  val appContext = AppContext()

  abstract fun definition(): ModuleDefinitionData
}

class ModuleDefinitionData

inline fun Module.ModuleDefinition(
  crossinline block: ModuleDefinitionBuilder.() -> Unit,
): ModuleDefinitionData = ModuleDefinitionData()

class ModuleDefinitionBuilder {
  fun Name(name: String) {}

  inline fun OnActivityResult(
    crossinline body: (Activity, OnActivityResultPayload) -> Unit,
  ) {}

  inline fun <reified R, reified A, reified B, reified C> Function(
    name: String,
    crossinline body: (A, B, C) -> R,
  ) {}

  inline fun <reified R, reified A> AsyncFunction(
    name: String,
    crossinline body: (A) -> R,
  ) {}

  inline fun <reified R, reified A> AsyncFunction(
    name: String,
    crossinline body: (A, Promise) -> R,
  ) {}

  inline fun <reified R, reified A, reified B> AsyncFunction(
    name: String,
    crossinline body: (A, B, Promise) -> R,
  ) {}

  inline fun <reified R, reified A, reified B, reified C> AsyncFunction(
    name: String,
    crossinline body: (A, B, C, Promise) -> R,
  ) {}

  inline fun <reified R, reified A, reified B, reified C, reified D> AsyncFunction(
    name: String,
    crossinline body: (A, B, C, D, Promise) -> R,
  ) {}
}
